export default {
  NOW_AT_ANY_MOMENT: 'с минуты на минуту',
  IN: 'через',
};
