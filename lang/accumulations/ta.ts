/**
 * Tamil labels for accumulation periods; {{num}} stands before each unit.
 */
export default {
  ACC_DURATION: 'மொத்த அளவுக்கான காலம்:',
  ACC_HOURS: '{{num}} மணி நேரம்',
  ACC_DAYS: '{{num}} நாள்',
};
