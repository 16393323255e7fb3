/**
 * Persian prompt; invisible zero-width non-joiners inside words are part of the spelling.
 */
export default {
  DO_YOU_LIKE_THIS_MAP: 'این نقشه را می‌پسندید؟',
  GO_TO_THE_ORIGINAL_WEBSITE: 'به وب‌سایت اصلی بروید:',
  DOWNLOAD_APP: 'یا برنامه رسمی موبایل را دانلود کنید:',
  CLOSE: 'بستن',
};
