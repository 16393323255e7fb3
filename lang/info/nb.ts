/**
 * Norwegian Bokmål timing phrases; the hour sign "t" has no full stop.
 */
export default {
  NOW_AT_ANY_MOMENT: 'når som helst nå',
  IN: 'om',
  INFO_HOURS_RANGE: '{{from}}–{{to}} t',
};
