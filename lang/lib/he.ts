/**
 * Hebrew prompt; colons end the lines that introduce site and app.
 */
export default {
  DO_YOU_LIKE_THIS_MAP: 'אהבת את המפה?',
  GO_TO_THE_ORIGINAL_WEBSITE: 'עבור לאתר המקורי:',
  DOWNLOAD_APP: 'או הורד את האפליקציה הרשמית לנייד:',
  CLOSE: 'סגור',
};
