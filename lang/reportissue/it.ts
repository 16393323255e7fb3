/**
 * Italian strings for the problem-report form, addressing the user informally. Two values use
 * double quotes because they contain a straight apostrophe, which would end a single-quoted string
 * early; the {{detail}} token works the same in either kind of quotes.
 */
export default {
  REPORT_ISSUE_DESCRIPTION: 'La segnalazione più utile contiene screenshot o un video del problema e una breve descrizione di cosa non va e di come riprodurlo.',
  REPORT_ISSUE_PLACEHOLDER: 'Descrivi il problema che hai riscontrato...',
  REPORT_ISSUE_MAX_SIZE: 'La dimensione massima di un file è 20 MB',
  REPORT_ISSUE_ATTACH: 'Allega screenshot o video',
  REPORT_ISSUE_FULLSCREEN_PREVIEW: 'Anteprima a schermo intero',
  REPORT_ISSUE_SUCCESS: 'Grazie per la segnalazione! La esamineremo.',
  REPORT_ISSUE_FAILED: "Errore nell'invio della segnalazione: {{detail}}",
  REPORT_ISSUE_UPLOADING: 'Caricamento dei file:',
  REPORT_ISSUE_SEND: 'Invia la segnalazione',
  REPORT_ISSUE_SEND_NEW: "Invia un'altra segnalazione",
};
