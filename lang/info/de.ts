/**
 * German timing phrases; hours are abbreviated, as in "2–4 Std.".
 */
export default {
  NOW_AT_ANY_MOMENT: 'jeden Moment',
  IN: 'in',
  INFO_HOURS_RANGE: '{{from}}–{{to}} Std.',
};
