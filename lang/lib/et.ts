/**
 * Estonian prompt in the polite plural, pointing to site and app.
 */
export default {
  DO_YOU_LIKE_THIS_MAP: 'Kas see kaart meeldib teile?',
  GO_TO_THE_ORIGINAL_WEBSITE: 'Minge algsele veebisaidile:',
  DOWNLOAD_APP: 'Või laadige alla ametlik mobiilirakendus:',
  CLOSE: 'sulge',
};
