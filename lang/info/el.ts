/**
 * Greek timing phrases; the range writes the word for hours in full.
 */
export default {
  NOW_AT_ANY_MOMENT: 'από στιγμή σε στιγμή',
  IN: 'σε',
  INFO_HOURS_RANGE: '{{from}}–{{to}} ώρες',
};
