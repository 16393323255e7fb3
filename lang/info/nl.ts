/**
 * Dutch timing phrases; "uur" stays singular, as in "2–4 uur".
 */
export default {
  NOW_AT_ANY_MOMENT: 'elk moment',
  IN: 'over',
  INFO_HOURS_RANGE: '{{from}}–{{to}} uur',
};
