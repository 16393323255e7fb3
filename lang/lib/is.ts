/**
 * Icelandic prompt in the informal singular, pointing to site and app.
 */
export default {
  DO_YOU_LIKE_THIS_MAP: 'Líkar þér þetta kort?',
  GO_TO_THE_ORIGINAL_WEBSITE: 'Farðu á upprunalega vefinn:',
  DOWNLOAD_APP: 'Eða sæktu opinbera appið:',
  CLOSE: 'loka',
};
