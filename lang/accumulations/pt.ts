/**
 * Portuguese labels for accumulation periods, with plural units after {{num}}.
 */
export default {
  ACC_DURATION: 'Período do acumulado:',
  ACC_HOURS: '{{num}} horas',
  ACC_DAYS: '{{num}} dias',
};
