/**
 * Traditional Chinese accumulation labels, with a space between count and unit.
 */
export default {
  ACC_DURATION: '累積時間：',
  ACC_HOURS: '{{num}} 小時',
  ACC_DAYS: '{{num}} 天',
};
