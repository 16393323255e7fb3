/**
 * Arabic labels for accumulation periods, with one-letter units after {{num}}.
 */
export default {
  ACC_DURATION: 'مدة التراكم:',
  ACC_HOURS: '{{num}} س',
  ACC_DAYS: '{{num}} ي',
};
