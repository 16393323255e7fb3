/**
 * Spanish labels for accumulation periods, with plural units after {{num}}.
 */
export default {
  ACC_DURATION: 'Duración de la acumulación:',
  ACC_HOURS: '{{num}} horas',
  ACC_DAYS: '{{num}} días',
};
