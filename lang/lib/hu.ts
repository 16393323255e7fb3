/**
 * Hungarian prompt; the download line uses the formal imperative.
 */
export default {
  DO_YOU_LIKE_THIS_MAP: 'Tetszik ez a térkép?',
  GO_TO_THE_ORIGINAL_WEBSITE: 'Tovább az eredeti weboldalra:',
  DOWNLOAD_APP: 'Vagy töltse le a hivatalos mobilalkalmazást:',
  CLOSE: 'bezárás',
};
