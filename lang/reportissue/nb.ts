/**
 * Norwegian Bokmål strings for the problem-report form, addressing the user informally. The
 * separate label for sending a new report lets the form offer another round, while the first send
 * button has wording of its own.
 */
export default {
  REPORT_ISSUE_DESCRIPTION: 'Vi har mest nytte av en rapport med skjermbilder eller video av problemet og en kort beskrivelse av hva som er galt, og hvordan det kan gjenskapes.',
  REPORT_ISSUE_PLACEHOLDER: 'Beskriv problemet du støtte på...',
  REPORT_ISSUE_MAX_SIZE: 'Maksimal filstørrelse er 20 MB',
  REPORT_ISSUE_ATTACH: 'Legg ved skjermbilde eller video',
  REPORT_ISSUE_FULLSCREEN_PREVIEW: 'Forhåndsvisning i fullskjerm',
  REPORT_ISSUE_SUCCESS: 'Takk for rapporten! Vi skal se på saken.',
  REPORT_ISSUE_FAILED: 'Kunne ikke sende feilrapporten: {{detail}}',
  REPORT_ISSUE_UPLOADING: 'Laster opp filer:',
  REPORT_ISSUE_SEND: 'Send oss feilrapporten',
  REPORT_ISSUE_SEND_NEW: 'Send ny rapport',
};
