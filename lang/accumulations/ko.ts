/**
 * Korean accumulation labels; the units follow {{num}} without a space.
 */
export default {
  ACC_DURATION: '누적 기간:',
  ACC_HOURS: '{{num}}시간',
  ACC_DAYS: '{{num}}일',
};
