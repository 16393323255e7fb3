/**
 * Simplified Chinese accumulation labels, with no space between count and unit.
 */
export default {
  ACC_DURATION: '累积时长：',
  ACC_HOURS: '{{num}}小时',
  ACC_DAYS: '{{num}}天',
};
