export default {
  NOW_AT_ANY_MOMENT: 'まもなく',
  IN: 'あと',
};
