export default {
  NOW_AT_ANY_MOMENT: 'இனி எந்நேரமும்',
  IN: 'இன்னும்',
};
