/**
 * Albanian strings for the problem-report form, with the polite plural in the placeholder and
 * singular imperatives on the buttons. Changing the upload limit means changing the size text too,
 * since its 20MB figure is written out by hand.
 */
export default {
  REPORT_ISSUE_DESCRIPTION: 'Raportimi më i dobishëm ka pamje ekrani ose video të problemit dhe një përshkrim të shkurtër se çfarë nuk shkon dhe si mund të përsëritet.',
  REPORT_ISSUE_PLACEHOLDER: 'Përshkruani problemin që hasët...',
  REPORT_ISSUE_MAX_SIZE: 'Madhësia maksimale e skedarit është 20MB',
  REPORT_ISSUE_ATTACH: 'Bashkëngjit pamje ekrani ose video',
  REPORT_ISSUE_FULLSCREEN_PREVIEW: 'Pamje në ekran të plotë',
  REPORT_ISSUE_SUCCESS: 'Faleminderit për raportimin! Do ta shqyrtojmë.',
  REPORT_ISSUE_FAILED: 'Gabim gjatë dërgimit të raportit: {{detail}}',
  REPORT_ISSUE_UPLOADING: 'Po ngarkohen skedarët:',
  REPORT_ISSUE_SEND: 'Dërgo raportimin e gabimit',
  REPORT_ISSUE_SEND_NEW: 'Dërgo raportim të ri',
};
