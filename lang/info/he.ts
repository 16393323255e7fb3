/**
 * Hebrew timing phrases; the hour abbreviation ends in a geresh, not an apostrophe.
 */
export default {
  NOW_AT_ANY_MOMENT: 'בכל רגע',
  IN: 'בעוד',
  INFO_HOURS_RANGE: '{{from}} עד {{to}} שע׳',
};
