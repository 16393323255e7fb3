/**
 * Hungarian accumulation labels, whose units stay singular after a number.
 */
export default {
  ACC_DURATION: 'Az összegzés időtartama:',
  ACC_HOURS: '{{num}} óra',
  ACC_DAYS: '{{num}} nap',
};
