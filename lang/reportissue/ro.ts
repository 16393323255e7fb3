/**
 * Romanian strings for the problem-report form, with the polite plural in messages and the short
 * singular imperative on buttons. Diacritics are stored directly as characters, so the source has
 * to stay in a Unicode encoding to display properly.
 */
export default {
  REPORT_ISSUE_DESCRIPTION: 'Cel mai util raport conține capturi de ecran sau un videoclip cu problema și o scurtă descriere: ce nu merge și cum se poate reproduce.',
  REPORT_ISSUE_PLACEHOLDER: 'Descrieți problema întâlnită...',
  REPORT_ISSUE_MAX_SIZE: 'Dimensiunea maximă a fișierului este de 20 MB',
  REPORT_ISSUE_ATTACH: 'Atașează o captură sau un videoclip',
  REPORT_ISSUE_FULLSCREEN_PREVIEW: 'Previzualizare pe tot ecranul',
  REPORT_ISSUE_SUCCESS: 'Vă mulțumim pentru raport! Îl vom analiza.',
  REPORT_ISSUE_FAILED: 'Eroare la trimiterea raportului: {{detail}}',
  REPORT_ISSUE_UPLOADING: 'Se încarcă fișierele:',
  REPORT_ISSUE_SEND: 'Trimite raportul de eroare',
  REPORT_ISSUE_SEND_NEW: 'Trimite un raport nou',
};
