/**
 * Arabic prompt leading map viewers to the original website or official app.
 */
export default {
  DO_YOU_LIKE_THIS_MAP: 'هل أعجبتك هذه الخريطة؟',
  GO_TO_THE_ORIGINAL_WEBSITE: 'انتقل إلى الموقع الأصلي:',
  DOWNLOAD_APP: 'أو نزّل تطبيق الهاتف الرسمي:',
  CLOSE: 'إغلاق',
};
