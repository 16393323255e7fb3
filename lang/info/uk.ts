/**
 * Ukrainian timing phrases; hours are abbreviated, as in "2–4 год".
 */
export default {
  NOW_AT_ANY_MOMENT: 'будь-якої миті',
  IN: 'через',
  INFO_HOURS_RANGE: '{{from}}–{{to}} год',
};
