/**
 * Slovak timing phrases; IN is the single letter "o", a complete word.
 */
export default {
  NOW_AT_ANY_MOMENT: 'už každú chvíľu',
  IN: 'o',
  INFO_HOURS_RANGE: '{{from}}–{{to}} h',
};
