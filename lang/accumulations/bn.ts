/**
 * Bengali labels for accumulation periods; {{num}} precedes each unit.
 */
export default {
  ACC_DURATION: 'মোট পরিমাণের সময়কাল:',
  ACC_HOURS: '{{num}} ঘণ্টা',
  ACC_DAYS: '{{num}} দিন',
};
