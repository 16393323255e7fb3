/**
 * Lithuanian strings for the problem-report form, addressing the user in the polite plural. The
 * size message joins its two halves with a dash in place of a verb, and {{detail}} receives the
 * reason when sending fails.
 */
export default {
  REPORT_ISSUE_DESCRIPTION: 'Labiausiai padės ekrano kopijos ar vaizdo įrašas ir trumpas aprašas, kas negerai ir kaip problemą pakartoti.',
  REPORT_ISSUE_PLACEHOLDER: 'Aprašykite iškilusią problemą...',
  REPORT_ISSUE_MAX_SIZE: 'Didžiausias failo dydis – 20 MB',
  REPORT_ISSUE_ATTACH: 'Pridėti ekrano kopiją ar vaizdo įrašą',
  REPORT_ISSUE_FULLSCREEN_PREVIEW: 'Peržiūra visame ekrane',
  REPORT_ISSUE_SUCCESS: 'Ačiū, kad pranešėte! Išsiaiškinsime.',
  REPORT_ISSUE_FAILED: 'Nepavyko išsiųsti pranešimo apie problemą: {{detail}}',
  REPORT_ISSUE_UPLOADING: 'Įkeliami failai:',
  REPORT_ISSUE_SEND: 'Siųsti pranešimą apie klaidą',
  REPORT_ISSUE_SEND_NEW: 'Siųsti naują pranešimą',
};
