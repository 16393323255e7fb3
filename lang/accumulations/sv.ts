/**
 * Swedish accumulation labels; dygn means full days of 24 hours.
 */
export default {
  ACC_DURATION: 'Ackumuleringsperiod:',
  ACC_HOURS: '{{num}} timmar',
  ACC_DAYS: '{{num}} dygn',
};
