/**
 * Estonian timing phrases; the IN entry reads as "what remains is".
 */
export default {
  NOW_AT_ANY_MOMENT: 'nüüd iga hetk',
  IN: 'jäänud on',
  INFO_HOURS_RANGE: '{{from}}–{{to}} h',
};
