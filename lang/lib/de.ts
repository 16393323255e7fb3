/**
 * German prompt using the formal "Sie"; keep new wording equally formal.
 */
export default {
  DO_YOU_LIKE_THIS_MAP: 'Gefällt Ihnen diese Karte?',
  GO_TO_THE_ORIGINAL_WEBSITE: 'Zur Originalwebsite:',
  DOWNLOAD_APP: 'Oder laden Sie die offizielle App herunter:',
  CLOSE: 'schließen',
};
