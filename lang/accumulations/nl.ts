/**
 * Dutch accumulation labels, the title reading as "added up over".
 */
export default {
  ACC_DURATION: 'Opgeteld over:',
  ACC_HOURS: '{{num}} uur',
  ACC_DAYS: '{{num}} dagen',
};
