/**
 * Spanish timing phrases; {{from}} and {{to}} are the range's two ends.
 */
export default {
  NOW_AT_ANY_MOMENT: 'en cualquier momento',
  IN: 'en',
  INFO_HOURS_RANGE: '{{from}}–{{to}} h',
};
