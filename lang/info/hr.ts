/**
 * Croatian timing phrases; 3 and 6 give the range "3–6 h".
 */
export default {
  NOW_AT_ANY_MOMENT: 'svakog trenutka',
  IN: 'za',
  INFO_HOURS_RANGE: '{{from}}–{{to}} h',
};
