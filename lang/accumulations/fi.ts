/**
 * Finnish accumulation labels, whose units take the form used after numbers.
 */
export default {
  ACC_DURATION: 'Kertymäjakso:',
  ACC_HOURS: '{{num}} tuntia',
  ACC_DAYS: '{{num}} päivää',
};
