/**
 * Bengali texts for the problem report form. {{detail}} is the sole placeholder and must keep its
 * name for the failure reason to appear. The upload line ends in a colon, ready for what follows
 * it.
 */
export default {
  REPORT_ISSUE_DESCRIPTION: 'রিপোর্টে সমস্যার স্ক্রিনশট বা ভিডিও এবং কী ভুল হচ্ছে ও কী করলে তা আবার ঘটে, তার ছোট বিবরণ থাকলে সবচেয়ে বেশি সাহায্য হয়।',
  REPORT_ISSUE_PLACEHOLDER: 'যে সমস্যায় পড়েছেন তার বিবরণ দিন...',
  REPORT_ISSUE_MAX_SIZE: 'ফাইলের সর্বোচ্চ আকার 20 MB',
  REPORT_ISSUE_ATTACH: 'স্ক্রিনশট বা ভিডিও যুক্ত করুন',
  REPORT_ISSUE_FULLSCREEN_PREVIEW: 'ফুলস্ক্রিন প্রিভিউ',
  REPORT_ISSUE_SUCCESS: 'জানানোর জন্য ধন্যবাদ! আমরা বিষয়টি দেখব।',
  REPORT_ISSUE_FAILED: 'সমস্যার রিপোর্ট পাঠানো যায়নি: {{detail}}',
  REPORT_ISSUE_UPLOADING: 'ফাইল আপলোড হচ্ছে:',
  REPORT_ISSUE_SEND: 'ত্রুটির রিপোর্ট পাঠান',
  REPORT_ISSUE_SEND_NEW: 'নতুন রিপোর্ট পাঠান',
};
