/**
 * Hungarian strings for the problem-report form, addressing the user formally. Button labels are
 * noun phrases instead of commands, and the 20 MB figure is plain text that has to be edited by
 * hand if the limit changes.
 */
export default {
  REPORT_ISSUE_DESCRIPTION: 'Az a leghasznosabb jelentés, amelyben van képernyőkép vagy videó a hibáról, és röviden leírja, mi a gond, és hogyan idézhető elő újra.',
  REPORT_ISSUE_PLACEHOLDER: 'Írja le a tapasztalt hibát...',
  REPORT_ISSUE_MAX_SIZE: 'A fájl legfeljebb 20 MB lehet',
  REPORT_ISSUE_ATTACH: 'Képernyőkép vagy videó csatolása',
  REPORT_ISSUE_FULLSCREEN_PREVIEW: 'Teljes képernyős előnézet',
  REPORT_ISSUE_SUCCESS: 'Köszönjük a jelentést! Utánanézünk.',
  REPORT_ISSUE_FAILED: 'Nem sikerült elküldeni a hibajelentést: {{detail}}',
  REPORT_ISSUE_UPLOADING: 'Fájlok feltöltése:',
  REPORT_ISSUE_SEND: 'Hibajelentés küldése',
  REPORT_ISSUE_SEND_NEW: 'Új jelentés küldése',
};
