/**
 * Croatian accumulation labels, with hours shortened to h, days written out.
 */
export default {
  ACC_DURATION: 'Razdoblje zbrajanja:',
  ACC_HOURS: '{{num}} h',
  ACC_DAYS: '{{num}} dana',
};
