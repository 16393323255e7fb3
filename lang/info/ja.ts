/**
 * Japanese timing phrases; a full-width wave joins the range, without spaces.
 */
export default {
  NOW_AT_ANY_MOMENT: 'まもなく',
  IN: 'あと',
  INFO_HOURS_RANGE: '{{from}}～{{to}}時間',
};
