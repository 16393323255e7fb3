/**
 * Romanian accumulation labels, with hours shortened to h, days written out.
 */
export default {
  ACC_DURATION: 'Durata acumulării:',
  ACC_HOURS: '{{num}} h',
  ACC_DAYS: '{{num}} zile',
};
