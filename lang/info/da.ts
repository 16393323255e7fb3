/**
 * Danish timing phrases; hours are abbreviated, as in "2–4 t.".
 */
export default {
  NOW_AT_ANY_MOMENT: 'hvert øjeblik nu',
  IN: 'om',
  INFO_HOURS_RANGE: '{{from}}–{{to}} t.',
};
