export default {
  NOW_AT_ANY_MOMENT: 'בכל רגע',
  IN: 'בעוד',
};
