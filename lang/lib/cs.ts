/**
 * Czech prompt addressing the viewer politely; the close label is lower case.
 */
export default {
  DO_YOU_LIKE_THIS_MAP: 'Líbí se vám tato mapa?',
  GO_TO_THE_ORIGINAL_WEBSITE: 'Přejděte na původní web:',
  DOWNLOAD_APP: 'Nebo si stáhněte oficiální mobilní aplikaci:',
  CLOSE: 'zavřít',
};
