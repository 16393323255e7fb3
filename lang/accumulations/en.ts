/**
 * English accumulation labels, whose {{num}} marks the translations must repeat.
 */
export default {
  ACC_DURATION: 'Duration of the accumulation:',
  ACC_HOURS: '{{num}} hours',
  ACC_DAYS: '{{num}} days',
};
