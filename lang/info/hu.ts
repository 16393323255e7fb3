/**
 * Hungarian timing phrases; "óra" stays singular after numbers, as in "2–4 óra".
 */
export default {
  NOW_AT_ANY_MOMENT: 'bármelyik pillanatban',
  IN: 'még',
  INFO_HOURS_RANGE: '{{from}}–{{to}} óra',
};
