/**
 * Croatian prompt in the polite plural; the close label is lower case.
 */
export default {
  DO_YOU_LIKE_THIS_MAP: 'Sviđa li vam se ova karta?',
  GO_TO_THE_ORIGINAL_WEBSITE: 'Posjetite izvornu web stranicu:',
  DOWNLOAD_APP: 'Ili preuzmite službenu mobilnu aplikaciju:',
  CLOSE: 'zatvori',
};
