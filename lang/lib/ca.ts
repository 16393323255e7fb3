/**
 * Catalan prompt, informal in tone; apostrophes are why some strings use double quotes.
 */
export default {
  DO_YOU_LIKE_THIS_MAP: "T'agrada aquest mapa?",
  GO_TO_THE_ORIGINAL_WEBSITE: 'Ves al lloc web original:',
  DOWNLOAD_APP: "O baixa l'aplicació mòbil oficial:",
  CLOSE: 'tanca',
};
