/**
 * Norwegian Bokmål prompt, informal, pointing to the original site or app.
 */
export default {
  DO_YOU_LIKE_THIS_MAP: 'Liker du dette kartet?',
  GO_TO_THE_ORIGINAL_WEBSITE: 'Gå til det opprinnelige nettstedet:',
  DOWNLOAD_APP: 'Eller last ned den offisielle mobilappen:',
  CLOSE: 'lukk',
};
