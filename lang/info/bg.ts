/**
 * Bulgarian timing phrases; 2 and 4 give the range "2–4 ч".
 */
export default {
  NOW_AT_ANY_MOMENT: 'всеки момент',
  IN: 'след',
  INFO_HOURS_RANGE: '{{from}}–{{to}} ч',
};
