/**
 * German wording for a problem-report form, from the hint and attachment prompts through upload
 * progress to the success or failure message. Keep {{detail}} exactly as written in the failure
 * text, since it marks where the error reason goes.
 */
export default {
  REPORT_ISSUE_DESCRIPTION: 'Am meisten hilft uns eine Meldung mit Bildschirmfotos oder einem Video des Problems und einer kurzen Beschreibung, was nicht stimmt und wie es sich wiederholen lässt.',
  REPORT_ISSUE_PLACEHOLDER: 'Beschreiben Sie das Problem...',
  REPORT_ISSUE_MAX_SIZE: 'Dateien dürfen höchstens 20 MB groß sein',
  REPORT_ISSUE_ATTACH: 'Bildschirmfoto oder Video anhängen',
  REPORT_ISSUE_FULLSCREEN_PREVIEW: 'Vorschau im Vollbild',
  REPORT_ISSUE_SUCCESS: 'Danke für Ihre Meldung! Wir sehen uns das an.',
  REPORT_ISSUE_FAILED: 'Meldung konnte nicht gesendet werden: {{detail}}',
  REPORT_ISSUE_UPLOADING: 'Dateien werden hochgeladen:',
  REPORT_ISSUE_SEND: 'Fehlerbericht senden',
  REPORT_ISSUE_SEND_NEW: 'Neuen Bericht senden',
};
