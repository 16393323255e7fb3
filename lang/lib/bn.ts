/**
 * Bengali prompt to visit the original site or get the app.
 */
export default {
  DO_YOU_LIKE_THIS_MAP: 'মানচিত্রটি ভালো লেগেছে?',
  GO_TO_THE_ORIGINAL_WEBSITE: 'মূল ওয়েবসাইটে যান:',
  DOWNLOAD_APP: 'অথবা অফিশিয়াল মোবাইল অ্যাপ ডাউনলোড করুন:',
  CLOSE: 'বন্ধ করুন',
};
