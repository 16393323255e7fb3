/**
 * Arabic timing phrases; the range is spelled "from … to" in words.
 */
export default {
  NOW_AT_ANY_MOMENT: 'في أي لحظة الآن',
  IN: 'بعد',
  INFO_HOURS_RANGE: 'من {{from}} إلى {{to}} س',
};
