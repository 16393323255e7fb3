/**
 * Simplified Chinese timing phrases; the first says an update is imminent.
 */
export default {
  NOW_AT_ANY_MOMENT: '即将更新',
  IN: '还有',
  INFO_HOURS_RANGE: '{{from}}–{{to}} 小时',
};
