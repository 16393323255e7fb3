/**
 * Presents the watch face in Persian, mixing right-to-left text with Latin names.
 */
export default {
  WATCHFACES_TITLE: 'صفحه ساعت Kovra',
  WATCHFACES_SUBTITLE: 'صفحه ساعت Kovra را به Apple Watch خود اضافه کنید و پیش‌بینی را روی مچ دستتان داشته باشید.',
  WATCHFACES_ADDBUTTON: 'افزودن صفحه Apple Watch',
};
