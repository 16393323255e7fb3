/**
 * Hindi prompt with the polite form of address, for site and app.
 */
export default {
  DO_YOU_LIKE_THIS_MAP: 'क्या आपको यह मैप पसंद आया?',
  GO_TO_THE_ORIGINAL_WEBSITE: 'मूल वेबसाइट पर जाएँ:',
  DOWNLOAD_APP: 'या आधिकारिक मोबाइल ऐप डाउनलोड करें:',
  CLOSE: 'बंद करें',
};
