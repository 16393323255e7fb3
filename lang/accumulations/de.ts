/**
 * German labels for accumulation periods; {{num}} must stay as written.
 */
export default {
  ACC_DURATION: 'Zeitraum der Summe:',
  ACC_HOURS: '{{num}} Stunden',
  ACC_DAYS: '{{num}} Tage',
};
