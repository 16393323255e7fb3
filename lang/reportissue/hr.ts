/**
 * Croatian strings for the problem-report form, with polite plural in the placeholder and short
 * imperatives on the attach and send buttons. The error reason belongs after the colon in the
 * failure text, where {{detail}} holds its place.
 */
export default {
  REPORT_ISSUE_DESCRIPTION: 'Najviše nam pomaže prijava sa snimkama zaslona ili videozapisom problema i kratkim opisom što ne radi i kako se problem može ponoviti.',
  REPORT_ISSUE_PLACEHOLDER: 'Opišite problem na koji ste naišli...',
  REPORT_ISSUE_MAX_SIZE: 'Najveća veličina datoteke je 20 MB',
  REPORT_ISSUE_ATTACH: 'Priloži snimku zaslona ili videozapis',
  REPORT_ISSUE_FULLSCREEN_PREVIEW: 'Pregled na cijelom zaslonu',
  REPORT_ISSUE_SUCCESS: 'Hvala na prijavi! Istražit ćemo problem.',
  REPORT_ISSUE_FAILED: 'Pogreška pri slanju prijave: {{detail}}',
  REPORT_ISSUE_UPLOADING: 'Prijenos datoteka:',
  REPORT_ISSUE_SEND: 'Pošalji prijavu problema',
  REPORT_ISSUE_SEND_NEW: 'Pošalji novu prijavu',
};
