/**
 * Indonesian timing phrases; 2 and 4 give the range "2–4 jam".
 */
export default {
  NOW_AT_ANY_MOMENT: 'sebentar lagi',
  IN: 'dalam',
  INFO_HOURS_RANGE: '{{from}}–{{to}} jam',
};
