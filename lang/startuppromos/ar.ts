/**
 * Arabic warning that the app is outdated, with HTML bold tags.
 */
export default {
  STARTUP_OBSOLETE_APP: 'هذا الإصدار من تطبيق Kovra <b>قديم</b> وسيتوقف عن العمل قريبًا. يرجى <b>تحديث تطبيق Kovra لديك</b> إلى أحدث إصدار.',
};
