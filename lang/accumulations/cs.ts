/**
 * Czech accumulation labels, with hours spelled out and days shortened.
 */
export default {
  ACC_DURATION: 'Období úhrnu:',
  ACC_HOURS: '{{num}} hodin',
  ACC_DAYS: '{{num}} d',
};
