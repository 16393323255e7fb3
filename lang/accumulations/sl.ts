/**
 * Slovenian labels for accumulation periods; {{num}} takes the count.
 */
export default {
  ACC_DURATION: 'Obdobje seštevanja:',
  ACC_HOURS: '{{num}} ur',
  ACC_DAYS: '{{num}} dni',
};
