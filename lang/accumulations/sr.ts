/**
 * Serbian accumulation labels in Cyrillic, with hours shortened to one letter.
 */
export default {
  ACC_DURATION: 'Трајање акумулације:',
  ACC_HOURS: '{{num}} ч',
  ACC_DAYS: '{{num}} дана',
};
