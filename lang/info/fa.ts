/**
 * Persian timing phrases; words rather than a dash join the range.
 */
export default {
  NOW_AT_ANY_MOMENT: 'هر لحظه ممکن است برسد',
  IN: 'تا',
  INFO_HOURS_RANGE: 'از {{from}} تا {{to}} ساعت',
};
