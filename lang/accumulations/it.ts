/**
 * Italian accumulation labels; the apostrophe in the title needs double quotes.
 */
export default {
  ACC_DURATION: "Durata dell'accumulo:",
  ACC_HOURS: '{{num}} ore',
  ACC_DAYS: '{{num}} giorni',
};
