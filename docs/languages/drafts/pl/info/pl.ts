/**
 * Polish wording for something about to happen or due after a while.
 */
export default {
  NOW_AT_ANY_MOMENT: 'lada chwila',
  IN: 'za',
};
