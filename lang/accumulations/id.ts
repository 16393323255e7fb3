/**
 * Indonesian accumulation labels; the units read the same for any count.
 */
export default {
  ACC_DURATION: 'Durasi akumulasi:',
  ACC_HOURS: '{{num}} jam',
  ACC_DAYS: '{{num}} hari',
};
