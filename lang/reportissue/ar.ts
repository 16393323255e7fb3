/**
 * Arabic texts for the problem report form, from the first hint to the result. {{detail}} carries
 * the reason for a failed send, and the 20 MB limit is written into the text.
 */
export default {
  REPORT_ISSUE_DESCRIPTION: 'أكثر البلاغات فائدة ما تضمّن لقطات شاشة أو فيديو للمشكلة، ووصفًا موجزًا للخلل وكيفية تكراره.',
  REPORT_ISSUE_PLACEHOLDER: 'صِف المشكلة التي واجهتها...',
  REPORT_ISSUE_MAX_SIZE: 'الحد الأقصى لحجم الملف 20 ميغابايت',
  REPORT_ISSUE_ATTACH: 'إرفاق لقطة شاشة أو فيديو',
  REPORT_ISSUE_FULLSCREEN_PREVIEW: 'معاينة بملء الشاشة',
  REPORT_ISSUE_SUCCESS: 'شكرًا على البلاغ! سننظر فيه.',
  REPORT_ISSUE_FAILED: 'تعذّر إرسال البلاغ: {{detail}}',
  REPORT_ISSUE_UPLOADING: 'جارٍ رفع الملفات:',
  REPORT_ISSUE_SEND: 'إرسال بلاغ الخطأ',
  REPORT_ISSUE_SEND_NEW: 'إرسال بلاغ جديد',
};
