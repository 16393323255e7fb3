/**
 * Polish accumulation labels, with hours shortened and days written out.
 */
export default {
  ACC_DURATION: 'Okres sumowania:',
  ACC_HOURS: '{{num}} godz.',
  ACC_DAYS: '{{num}} dni',
};
