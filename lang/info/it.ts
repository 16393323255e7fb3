/**
 * Italian timing phrases; the first is double-quoted because of its apostrophe.
 */
export default {
  NOW_AT_ANY_MOMENT: "da un momento all'altro",
  IN: 'tra',
  INFO_HOURS_RANGE: '{{from}}–{{to}} ore',
};
