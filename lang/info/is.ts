/**
 * Icelandic timing phrases; hours are abbreviated, as in "2–4 klst.".
 */
export default {
  NOW_AT_ANY_MOMENT: 'á hverri stundu',
  IN: 'eftir',
  INFO_HOURS_RANGE: '{{from}}–{{to}} klst.',
};
