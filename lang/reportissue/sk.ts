/**
 * Slovak strings for the problem-report form, addressing the user in the polite plural. Attach and
 * send labels are infinitives, which suits buttons, and the failure sentence is complete before
 * its colon, so {{detail}} can hold any reason.
 */
export default {
  REPORT_ISSUE_DESCRIPTION: 'Najviac nám pomôže hlásenie so snímkami obrazovky alebo videom problému a s krátkym popisom, čo nefunguje a ako sa to dá zopakovať.',
  REPORT_ISSUE_PLACEHOLDER: 'Opíšte problém, na ktorý ste narazili...',
  REPORT_ISSUE_MAX_SIZE: 'Maximálna veľkosť súboru je 20 MB',
  REPORT_ISSUE_ATTACH: 'Priložiť snímku obrazovky alebo video',
  REPORT_ISSUE_FULLSCREEN_PREVIEW: 'Náhľad na celú obrazovku',
  REPORT_ISSUE_SUCCESS: 'Ďakujeme za hlásenie! Pozrieme sa na to.',
  REPORT_ISSUE_FAILED: 'Hlásenie sa nepodarilo odoslať: {{detail}}',
  REPORT_ISSUE_UPLOADING: 'Nahrávajú sa súbory:',
  REPORT_ISSUE_SEND: 'Odoslať hlásenie o chybe',
  REPORT_ISSUE_SEND_NEW: 'Odoslať nové hlásenie',
};
