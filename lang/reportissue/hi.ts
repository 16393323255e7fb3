/**
 * Hindi strings for the problem-report form, using the polite form of address. Full sentences
 * close with the danda sign instead of a full stop, while {{detail}} remains in Latin letters
 * because it is a token to be replaced, not text.
 */
export default {
  REPORT_ISSUE_DESCRIPTION: 'सबसे उपयोगी रिपोर्ट वह है जिसमें समस्या के स्क्रीनशॉट या वीडियो हों, और संक्षेप में लिखा हो कि क्या गड़बड़ है और उसे कैसे दोहराया जा सकता है।',
  REPORT_ISSUE_PLACEHOLDER: 'आपको जो समस्या आई, उसका विवरण दें...',
  REPORT_ISSUE_MAX_SIZE: 'फ़ाइल का अधिकतम आकार 20 MB है',
  REPORT_ISSUE_ATTACH: 'स्क्रीनशॉट या वीडियो जोड़ें',
  REPORT_ISSUE_FULLSCREEN_PREVIEW: 'फ़ुल स्क्रीन झलक',
  REPORT_ISSUE_SUCCESS: 'रिपोर्ट के लिए धन्यवाद! हम इसकी जाँच करेंगे।',
  REPORT_ISSUE_FAILED: 'समस्या की रिपोर्ट नहीं भेजी जा सकी: {{detail}}',
  REPORT_ISSUE_UPLOADING: 'फ़ाइलें अपलोड हो रही हैं:',
  REPORT_ISSUE_SEND: 'हमें त्रुटि रिपोर्ट भेजें',
  REPORT_ISSUE_SEND_NEW: 'नई रिपोर्ट भेजें',
};
