export default {
  NOW_AT_ANY_MOMENT: 'ในอีกไม่ช้า',
  IN: 'อีก',
};
