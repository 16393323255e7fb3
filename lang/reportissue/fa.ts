/**
 * Persian strings for the problem-report form, written right to left. Some words contain invisible
 * zero-width non-joiners that keep their letters apart, so preserve them when editing, along with
 * the Latin {{detail}} token.
 */
export default {
  REPORT_ISSUE_DESCRIPTION: 'مفیدترین گزارش، نماگرفت یا ویدیویی از مشکل دارد، همراه با شرح کوتاهی از اینکه چه چیزی درست نیست و چطور دوباره رخ می‌دهد.',
  REPORT_ISSUE_PLACEHOLDER: 'مشکلی را که پیش آمده شرح دهید...',
  REPORT_ISSUE_MAX_SIZE: 'حداکثر حجم فایل 20 مگابایت است',
  REPORT_ISSUE_ATTACH: 'پیوست نماگرفت یا ویدیو',
  REPORT_ISSUE_FULLSCREEN_PREVIEW: 'پیش‌نمایش تمام‌صفحه',
  REPORT_ISSUE_SUCCESS: 'از گزارش شما سپاسگزاریم! آن را بررسی می‌کنیم.',
  REPORT_ISSUE_FAILED: 'خطا در ارسال گزارش مشکل: {{detail}}',
  REPORT_ISSUE_UPLOADING: 'در حال بارگذاری فایل‌ها:',
  REPORT_ISSUE_SEND: 'ارسال گزارش خطا',
  REPORT_ISSUE_SEND_NEW: 'ارسال گزارش جدید',
};
