/**
 * Portuguese strings for the problem-report form in Brazilian wording, such as "tela" for screen.
 * The 20 MB limit appears as fixed text with no placeholder, unlike the failure message, whose
 * reason is filled in through {{detail}}.
 */
export default {
  REPORT_ISSUE_DESCRIPTION: 'O relato mais útil tem capturas de tela ou um vídeo do problema e uma breve descrição do que está errado e de como reproduzi-lo.',
  REPORT_ISSUE_PLACEHOLDER: 'Descreva o problema que você encontrou...',
  REPORT_ISSUE_MAX_SIZE: 'O tamanho máximo do arquivo é 20 MB',
  REPORT_ISSUE_ATTACH: 'Anexar captura de tela ou vídeo',
  REPORT_ISSUE_FULLSCREEN_PREVIEW: 'Prévia em tela cheia',
  REPORT_ISSUE_SUCCESS: 'Obrigado pelo relato! Vamos analisar.',
  REPORT_ISSUE_FAILED: 'Erro ao enviar o relato: {{detail}}',
  REPORT_ISSUE_UPLOADING: 'Enviando arquivos:',
  REPORT_ISSUE_SEND: 'Enviar relato de erro',
  REPORT_ISSUE_SEND_NEW: 'Enviar novo relato',
};
