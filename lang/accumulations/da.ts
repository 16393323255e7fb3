/**
 * Danish labels for accumulation periods, both units spelled out.
 */
export default {
  ACC_DURATION: 'Akkumuleringsperiode:',
  ACC_HOURS: '{{num}} timer',
  ACC_DAYS: '{{num}} dage',
};
