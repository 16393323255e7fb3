/**
 * Greek prompt; the semicolon inside the first string is Greek's question mark.
 */
export default {
  DO_YOU_LIKE_THIS_MAP: 'Σας αρέσει αυτός ο χάρτης;',
  GO_TO_THE_ORIGINAL_WEBSITE: 'Μεταβείτε στον αρχικό ιστότοπο:',
  DOWNLOAD_APP: 'Ή κατεβάστε την επίσημη εφαρμογή για κινητά:',
  CLOSE: 'κλείσιμο',
};
