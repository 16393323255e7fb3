/**
 * Estonian labels for accumulation periods, the count standing before the unit.
 */
export default {
  ACC_DURATION: 'Summeerimise periood:',
  ACC_HOURS: '{{num}} tundi',
  ACC_DAYS: '{{num}} päeva',
};
