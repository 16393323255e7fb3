/**
 * Czech timing phrases; 2 and 4 give the range "2–4 h".
 */
export default {
  NOW_AT_ANY_MOMENT: 'každou chvíli',
  IN: 'za',
  INFO_HOURS_RANGE: '{{from}}–{{to}} h',
};
