/**
 * Catalan texts for the problem report form. Strings holding apostrophes are in double quotes, so
 * no escaping is needed. {{detail}} closes the failure message, and the 20 MB limit is fixed
 * wording rather than a filled-in value.
 */
export default {
  REPORT_ISSUE_DESCRIPTION: "L'informe més útil inclou captures de pantalla o un vídeo del problema i una descripció breu de què falla i com es pot reproduir.",
  REPORT_ISSUE_PLACEHOLDER: 'Descriu el problema que has trobat...',
  REPORT_ISSUE_MAX_SIZE: 'La mida màxima del fitxer és de 20 MB',
  REPORT_ISSUE_ATTACH: 'Adjunta una captura o un vídeo',
  REPORT_ISSUE_FULLSCREEN_PREVIEW: 'Previsualització a pantalla completa',
  REPORT_ISSUE_SUCCESS: "Gràcies per l'informe! Ho revisarem.",
  REPORT_ISSUE_FAILED: "Error en enviar l'informe: {{detail}}",
  REPORT_ISSUE_UPLOADING: "S'estan pujant els fitxers:",
  REPORT_ISSUE_SEND: "Envia'ns l'informe d'error",
  REPORT_ISSUE_SEND_NEW: 'Envia un informe nou',
};
