/**
 * Norwegian Bokmål accumulation labels; døgn means full days of 24 hours.
 */
export default {
  ACC_DURATION: 'Periode som summeres:',
  ACC_HOURS: '{{num}} timer',
  ACC_DAYS: '{{num}} døgn',
};
