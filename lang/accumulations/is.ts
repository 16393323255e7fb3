/**
 * Icelandic accumulation labels, with hours shortened and days written out.
 */
export default {
  ACC_DURATION: 'Tímabil uppsöfnunar:',
  ACC_HOURS: '{{num}} klst.',
  ACC_DAYS: '{{num}} dagar',
};
