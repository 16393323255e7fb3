export default {
  ACC_DURATION: 'Durée du cumul\u00A0:',
  ACC_HOURS: '{{num}} heures',
  ACC_DAYS: '{{num}} jours',
};
