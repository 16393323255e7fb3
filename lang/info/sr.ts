/**
 * Serbian timing phrases in Cyrillic script, including the hour sign "ч".
 */
export default {
  NOW_AT_ANY_MOMENT: 'сваког тренутка',
  IN: 'за',
  INFO_HOURS_RANGE: '{{from}}–{{to}} ч',
};
