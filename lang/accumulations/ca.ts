/**
 * Catalan accumulation labels; the apostrophe in the title needs double quotes.
 */
export default {
  ACC_DURATION: "Durada de l'acumulació:",
  ACC_HOURS: '{{num}} hores',
  ACC_DAYS: '{{num}} dies',
};
