/**
 * Turkish timing phrases; IN means "time left" and carries its own colon.
 */
export default {
  NOW_AT_ANY_MOMENT: 'her an gelebilir',
  IN: 'kalan süre:',
  INFO_HOURS_RANGE: '{{from}}–{{to}} sa',
};
