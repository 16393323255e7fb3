/**
 * Albanian prompt in the polite plural, pointing to site and app.
 */
export default {
  DO_YOU_LIKE_THIS_MAP: 'Ju pëlqen kjo hartë?',
  GO_TO_THE_ORIGINAL_WEBSITE: 'Shkoni te faqja origjinale:',
  DOWNLOAD_APP: 'Ose shkarkoni aplikacionin zyrtar celular:',
  CLOSE: 'mbyll',
};
