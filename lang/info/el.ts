export default {
  NOW_AT_ANY_MOMENT: 'από στιγμή σε στιγμή',
  IN: 'σε',
};
