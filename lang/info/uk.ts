export default {
  NOW_AT_ANY_MOMENT: 'будь-якої миті',
  IN: 'через',
};
