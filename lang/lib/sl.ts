/**
 * Slovenian prompt in the polite plural, pointing to site and app.
 */
export default {
  DO_YOU_LIKE_THIS_MAP: 'Vam je ta zemljevid všeč?',
  GO_TO_THE_ORIGINAL_WEBSITE: 'Obiščite izvirno spletno mesto:',
  DOWNLOAD_APP: 'Ali prenesite uradno mobilno aplikacijo:',
  CLOSE: 'zapri',
};
