/**
 * Korean timing phrases; the first says an update is due soon.
 */
export default {
  NOW_AT_ANY_MOMENT: '곧 업데이트 예정',
  IN: '남은 시간',
  INFO_HOURS_RANGE: '{{from}}~{{to}}시간',
};
