/**
 * Turkish accumulation labels, whose units stay singular after a number.
 */
export default {
  ACC_DURATION: 'Toplam için süre:',
  ACC_HOURS: '{{num}} saat',
  ACC_DAYS: '{{num}} gün',
};
