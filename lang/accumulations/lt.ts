/**
 * Lithuanian accumulation labels, both units shortened with a full stop.
 */
export default {
  ACC_DURATION: 'Sumavimo laikotarpis:',
  ACC_HOURS: '{{num}} val.',
  ACC_DAYS: '{{num}} d.',
};
