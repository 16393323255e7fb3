/**
 * Czech texts for the problem report form, in the polite plural. The two send labels tell a first
 * report from a further one after it. {{detail}} is filled with the reason when sending fails.
 */
export default {
  REPORT_ISSUE_DESCRIPTION: 'Nejvíc nám pomůže hlášení se snímky obrazovky nebo videem a krátkým popisem, co je špatně a jak problém znovu vyvolat.',
  REPORT_ISSUE_PLACEHOLDER: 'Popište, na jaký problém jste narazili...',
  REPORT_ISSUE_MAX_SIZE: 'Maximální velikost souboru je 20 MB',
  REPORT_ISSUE_ATTACH: 'Přiložit snímek nebo video',
  REPORT_ISSUE_FULLSCREEN_PREVIEW: 'Náhled na celou obrazovku',
  REPORT_ISSUE_SUCCESS: 'Děkujeme za hlášení! Podíváme se na to.',
  REPORT_ISSUE_FAILED: 'Hlášení se nepodařilo odeslat: {{detail}}',
  REPORT_ISSUE_UPLOADING: 'Nahrávám soubory:',
  REPORT_ISSUE_SEND: 'Odeslat hlášení o chybě',
  REPORT_ISSUE_SEND_NEW: 'Odeslat nové hlášení',
};
