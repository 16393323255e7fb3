/**
 * Vietnamese timing phrases; 2 and 4 give the range "2–4 giờ".
 */
export default {
  NOW_AT_ANY_MOMENT: 'sẽ có trong giây lát',
  IN: 'sau',
  INFO_HOURS_RANGE: '{{from}}–{{to}} giờ',
};
