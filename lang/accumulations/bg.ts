/**
 * Bulgarian labels for accumulation periods; {{num}} takes the count.
 */
export default {
  ACC_DURATION: 'Период на натрупване:',
  ACC_HOURS: '{{num}} часа',
  ACC_DAYS: '{{num}} дни',
};
