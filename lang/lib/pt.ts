/**
 * Portuguese prompt in Brazilian usage, for example "celular" for mobile phone.
 */
export default {
  DO_YOU_LIKE_THIS_MAP: 'Gostou deste mapa?',
  GO_TO_THE_ORIGINAL_WEBSITE: 'Acesse o site original:',
  DOWNLOAD_APP: 'Ou baixe o app oficial para celular:',
  CLOSE: 'fechar',
};
