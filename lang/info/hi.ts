export default {
  NOW_AT_ANY_MOMENT: 'अब किसी भी पल',
  IN: 'शेष समय',
};
