/**
 * Albanian timing phrases; 2 and 4 give the range "2–4 orë".
 */
export default {
  NOW_AT_ANY_MOMENT: 'nga çasti në çast',
  IN: 'pas',
  INFO_HOURS_RANGE: '{{from}}–{{to}} orë',
};
