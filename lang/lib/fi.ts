/**
 * Finnish prompt in the informal singular, pointing to site and app.
 */
export default {
  DO_YOU_LIKE_THIS_MAP: 'Pidätkö tästä kartasta?',
  GO_TO_THE_ORIGINAL_WEBSITE: 'Siirry alkuperäiselle sivustolle:',
  DOWNLOAD_APP: 'Tai lataa virallinen mobiilisovellus:',
  CLOSE: 'sulje',
};
