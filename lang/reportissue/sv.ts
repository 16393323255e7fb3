/**
 * Swedish strings for the problem-report form, addressing the user informally. Success and failure
 * have separate messages: the first is a complete text, while the second depends on {{detail}}
 * being replaced before it is shown to the user.
 */
export default {
  REPORT_ISSUE_DESCRIPTION: 'Rapporten hjälper oss mest om den innehåller skärmbilder eller en video av problemet och en kort beskrivning av vad som är fel och hur det kan återskapas.',
  REPORT_ISSUE_PLACEHOLDER: 'Beskriv problemet du stötte på...',
  REPORT_ISSUE_MAX_SIZE: 'Största filstorlek är 20 MB',
  REPORT_ISSUE_ATTACH: 'Bifoga skärmbild eller video',
  REPORT_ISSUE_FULLSCREEN_PREVIEW: 'Förhandsvisning i helskärm',
  REPORT_ISSUE_SUCCESS: 'Tack för rapporten! Vi ska titta på den.',
  REPORT_ISSUE_FAILED: 'Kunde inte skicka felrapporten: {{detail}}',
  REPORT_ISSUE_UPLOADING: 'Laddar upp filer:',
  REPORT_ISSUE_SEND: 'Skicka felrapport',
  REPORT_ISSUE_SEND_NEW: 'Skicka ny rapport',
};
