/**
 * French timing phrases; "à" joins the range, as in "2 à 4 h".
 */
export default {
  NOW_AT_ANY_MOMENT: 'd’un instant à l’autre',
  IN: 'dans',
  INFO_HOURS_RANGE: '{{from}} à {{to}} h',
};
