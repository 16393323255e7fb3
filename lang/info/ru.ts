/**
 * Russian timing phrases; the short "ч" avoids inflecting the word for hours.
 */
export default {
  NOW_AT_ANY_MOMENT: 'с минуты на минуту',
  IN: 'через',
  INFO_HOURS_RANGE: '{{from}}–{{to}} ч',
};
