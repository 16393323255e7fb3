/**
 * Bengali timing phrases; the IN entry means "left" or "remaining".
 */
export default {
  NOW_AT_ANY_MOMENT: 'এখন যেকোনো মুহূর্তে',
  IN: 'বাকি',
  INFO_HOURS_RANGE: '{{from}}–{{to}} ঘণ্টা',
};
