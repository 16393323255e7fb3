/**
 * Thai timing phrases; the hour abbreviation keeps its own full stop.
 */
export default {
  NOW_AT_ANY_MOMENT: 'ในอีกไม่ช้า',
  IN: 'อีก',
  INFO_HOURS_RANGE: '{{from}}–{{to}} ชม.',
};
