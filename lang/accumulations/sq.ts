/**
 * Albanian labels for accumulation periods, both units spelled out.
 */
export default {
  ACC_DURATION: 'Kohëzgjatja e akumulimit:',
  ACC_HOURS: '{{num}} orë',
  ACC_DAYS: '{{num}} ditë',
};
