/**
 * Hebrew accumulation labels, whose shortened units end in a geresh.
 */
export default {
  ACC_DURATION: 'משך ההצטברות:',
  ACC_HOURS: '{{num}} שע׳',
  ACC_DAYS: '{{num}} ימ׳',
};
