/**
 * Tamil timing phrases; a space separates the range from its hour word.
 */
export default {
  NOW_AT_ANY_MOMENT: 'இனி எந்நேரமும்',
  IN: 'இன்னும்',
  INFO_HOURS_RANGE: '{{from}}–{{to}} மணி',
};
