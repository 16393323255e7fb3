/**
 * English timing phrases; 2 and 4 give "2 - 4 hrs".
 */
export default {
  NOW_AT_ANY_MOMENT: 'now at any moment',
  IN: 'in',
  INFO_HOURS_RANGE: '{{from}} - {{to}} hrs',
};
