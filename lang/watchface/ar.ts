/**
 * Presents the Apple Watch face in Arabic with title, invitation and button.
 */
export default {
  WATCHFACES_TITLE: 'واجهة ساعة Kovra',
  WATCHFACES_SUBTITLE: 'أضف واجهة Kovra إلى ساعة Apple Watch لتكون التوقعات على معصمك.',
  WATCHFACES_ADDBUTTON: 'إضافة واجهة Apple Watch',
};
