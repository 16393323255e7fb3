/**
 * Warns in Thai that the app must be updated; <b> tags stay in the text.
 */
export default {
  STARTUP_OBSOLETE_APP: 'แอป Kovra เวอร์ชันนี้<b>ล้าสมัยแล้ว</b>และจะหยุดทำงานในไม่ช้า โปรด<b>อัปเดตแอป Kovra</b> เป็นเวอร์ชันล่าสุด',
};
