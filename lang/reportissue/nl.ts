/**
 * Dutch strings for the problem-report form, addressing the user formally with "u". The advice
 * asks for pictures, what goes wrong and how to repeat it, so the placeholder can stay short and
 * simply invite a description of the problem.
 */
export default {
  REPORT_ISSUE_DESCRIPTION: 'Het meest hebben we aan een rapport met schermafbeeldingen of een video van het probleem en een korte beschrijving van wat er misgaat en hoe het te herhalen is.',
  REPORT_ISSUE_PLACEHOLDER: 'Beschrijf het probleem dat u tegenkwam...',
  REPORT_ISSUE_MAX_SIZE: 'De maximale bestandsgrootte is 20 MB',
  REPORT_ISSUE_ATTACH: 'Schermafbeelding of video toevoegen',
  REPORT_ISSUE_FULLSCREEN_PREVIEW: 'Voorbeeld op volledig scherm',
  REPORT_ISSUE_SUCCESS: 'Bedankt voor uw rapport! We gaan ernaar kijken.',
  REPORT_ISSUE_FAILED: 'Fout bij het verzenden van het rapport: {{detail}}',
  REPORT_ISSUE_UPLOADING: 'Bestanden uploaden:',
  REPORT_ISSUE_SEND: 'Foutrapport verzenden',
  REPORT_ISSUE_SEND_NEW: 'Nieuw rapport verzenden',
};
