/**
 * Turkish prompt in the polite plural, pointing to site and app.
 */
export default {
  DO_YOU_LIKE_THIS_MAP: 'Bu haritayı beğendiniz mi?',
  GO_TO_THE_ORIGINAL_WEBSITE: 'Asıl web sitesine gidin:',
  DOWNLOAD_APP: 'Ya da resmi mobil uygulamayı indirin:',
  CLOSE: 'kapat',
};
