/**
 * Lithuanian timing phrases; hours are abbreviated, as in "2–4 val.".
 */
export default {
  NOW_AT_ANY_MOMENT: 'jau bet kurią akimirką',
  IN: 'po',
  INFO_HOURS_RANGE: '{{from}}–{{to}} val.',
};
