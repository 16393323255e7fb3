/**
 * Vietnamese accumulation labels; the units read the same for any count.
 */
export default {
  ACC_DURATION: 'Thời gian tích lũy:',
  ACC_HOURS: '{{num}} giờ',
  ACC_DAYS: '{{num}} ngày',
};
