export default {
  NOW_AT_ANY_MOMENT: 'bármelyik pillanatban',
  IN: 'még',
};
