/**
 * Catalan timing phrases, double-quoted where the text itself contains apostrophes.
 */
export default {
  NOW_AT_ANY_MOMENT: "d'un moment a l'altre",
  IN: "d'aquí a",
  INFO_HOURS_RANGE: '{{from}}–{{to}} h',
};
