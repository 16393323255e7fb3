/**
 * Swedish timing phrases; hours are shortened to "tim", without a full stop.
 */
export default {
  NOW_AT_ANY_MOMENT: 'när som helst nu',
  IN: 'om',
  INFO_HOURS_RANGE: '{{from}}–{{to}} tim',
};
