/**
 * Slovenian strings for the problem-report form. The placeholder has a space before its three
 * dots, as Slovenian spelling asks when whole words are left out, so that space is not a slip to
 * be trimmed.
 */
export default {
  REPORT_ISSUE_DESCRIPTION: 'Najbolj nam pomaga poročilo s posnetki zaslona ali videom težave ter kratkim opisom, kaj je narobe in kako težavo ponoviti.',
  REPORT_ISSUE_PLACEHOLDER: 'Opišite težavo, na katero ste naleteli ...',
  REPORT_ISSUE_MAX_SIZE: 'Največja velikost datoteke je 20 MB',
  REPORT_ISSUE_ATTACH: 'Priloži posnetek zaslona ali video',
  REPORT_ISSUE_FULLSCREEN_PREVIEW: 'Celozaslonski predogled',
  REPORT_ISSUE_SUCCESS: 'Hvala za poročilo! Zadevo bomo preverili.',
  REPORT_ISSUE_FAILED: 'Napaka pri pošiljanju poročila: {{detail}}',
  REPORT_ISSUE_UPLOADING: 'Nalaganje datotek:',
  REPORT_ISSUE_SEND: 'Pošlji poročilo o napaki',
  REPORT_ISSUE_SEND_NEW: 'Pošlji novo poročilo',
};
