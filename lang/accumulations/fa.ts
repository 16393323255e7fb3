/**
 * Persian labels for accumulation periods; {{num}} comes before the unit.
 */
export default {
  ACC_DURATION: 'مدت تجمع:',
  ACC_HOURS: '{{num}} ساعت',
  ACC_DAYS: '{{num}} روز',
};
