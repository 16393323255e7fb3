/**
 * Slovak accumulation labels, with hours spelled out and days shortened.
 */
export default {
  ACC_DURATION: 'Obdobie úhrnu:',
  ACC_HOURS: '{{num}} hodín',
  ACC_DAYS: '{{num}} d',
};
