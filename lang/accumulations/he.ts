export default {
  ACC_DURATION: 'משך ההצטברות:',
  ACC_HOURS: '{{num}} שעות',
  ACC_DAYS: '{{num}} ימים',
};
