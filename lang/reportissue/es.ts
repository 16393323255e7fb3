/**
 * Spanish strings for the problem-report form, addressing the user informally. The failure message
 * ends in the {{detail}} placeholder, so a translation may move that token within the sentence but
 * must not rename or translate it.
 */
export default {
  REPORT_ISSUE_DESCRIPTION: 'El informe más útil incluye capturas de pantalla o un vídeo del problema y una breve descripción de qué falla y cómo reproducirlo.',
  REPORT_ISSUE_PLACEHOLDER: 'Describe el problema que has encontrado...',
  REPORT_ISSUE_MAX_SIZE: 'El tamaño máximo de archivo es 20 MB',
  REPORT_ISSUE_ATTACH: 'Adjuntar captura o vídeo',
  REPORT_ISSUE_FULLSCREEN_PREVIEW: 'Vista previa a pantalla completa',
  REPORT_ISSUE_SUCCESS: '¡Gracias por el informe! Lo revisaremos.',
  REPORT_ISSUE_FAILED: 'Error al enviar el informe: {{detail}}',
  REPORT_ISSUE_UPLOADING: 'Subiendo archivos:',
  REPORT_ISSUE_SEND: 'Enviar informe de error',
  REPORT_ISSUE_SEND_NEW: 'Enviar otro informe',
};
