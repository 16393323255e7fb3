/**
 * Danish texts for the problem report form, addressing the user as "du". {{detail}} ends the
 * failure message, so a reason reads on after the colon. The 20 MB limit is part of the sentence
 * itself.
 */
export default {
  REPORT_ISSUE_DESCRIPTION: 'Rapporten hjælper os mest, hvis den har skærmbilleder eller en video af problemet og en kort beskrivelse af, hvad der er galt, og hvordan det kan genskabes.',
  REPORT_ISSUE_PLACEHOLDER: 'Beskriv det problem, du stødte på...',
  REPORT_ISSUE_MAX_SIZE: 'Filen må højst fylde 20 MB',
  REPORT_ISSUE_ATTACH: 'Vedhæft skærmbillede eller video',
  REPORT_ISSUE_FULLSCREEN_PREVIEW: 'Visning i fuld skærm',
  REPORT_ISSUE_SUCCESS: 'Tak for rapporten! Vi ser på det.',
  REPORT_ISSUE_FAILED: 'Kunne ikke sende fejlrapporten: {{detail}}',
  REPORT_ISSUE_UPLOADING: 'Uploader filer:',
  REPORT_ISSUE_SEND: 'Send fejlrapport',
  REPORT_ISSUE_SEND_NEW: 'Send ny rapport',
};
