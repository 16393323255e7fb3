/**
 * Japanese accumulation labels, with a full-width colon and unspaced units.
 */
export default {
  ACC_DURATION: '積算する期間：',
  ACC_HOURS: '{{num}}時間',
  ACC_DAYS: '{{num}}日間',
};
