export default {
  NOW_AT_ANY_MOMENT: 'minä hetkenä hyvänsä',
  IN: 'aikaa jäljellä:',
};
