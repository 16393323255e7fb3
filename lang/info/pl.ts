/**
 * Polish timing phrases; the abbreviation "godz." avoids inflecting the word for hours.
 */
export default {
  NOW_AT_ANY_MOMENT: 'lada chwila',
  IN: 'za',
  INFO_HOURS_RANGE: '{{from}}–{{to}} godz.',
};
