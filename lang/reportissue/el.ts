/**
 * Greek texts for reporting a problem with screenshots or a video, addressing the user in the
 * polite plural. The 20 MB limit is only stated here, not enforced, so the wording must follow
 * whatever limit the upload applies.
 */
export default {
  REPORT_ISSUE_DESCRIPTION: 'Η πιο χρήσιμη αναφορά περιέχει στιγμιότυπα οθόνης ή βίντεο του προβλήματος και μια σύντομη περιγραφή του τι δεν πάει καλά και πώς αναπαράγεται.',
  REPORT_ISSUE_PLACEHOLDER: 'Περιγράψτε το πρόβλημα που συναντήσατε...',
  REPORT_ISSUE_MAX_SIZE: 'Μέγιστο μέγεθος αρχείου: 20 MB',
  REPORT_ISSUE_ATTACH: 'Επισύναψη στιγμιότυπου ή βίντεο',
  REPORT_ISSUE_FULLSCREEN_PREVIEW: 'Προεπισκόπηση σε πλήρη οθόνη',
  REPORT_ISSUE_SUCCESS: 'Ευχαριστούμε για την αναφορά! Θα την εξετάσουμε.',
  REPORT_ISSUE_FAILED: 'Σφάλμα αποστολής της αναφοράς: {{detail}}',
  REPORT_ISSUE_UPLOADING: 'Μεταφόρτωση αρχείων:',
  REPORT_ISSUE_SEND: 'Αποστολή αναφοράς σφάλματος',
  REPORT_ISSUE_SEND_NEW: 'Αποστολή νέας αναφοράς',
};
