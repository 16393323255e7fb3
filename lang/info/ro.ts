/**
 * Romanian timing phrases; {{from}} and {{to}} must keep these exact names.
 */
export default {
  NOW_AT_ANY_MOMENT: 'din clipă în clipă',
  IN: 'peste',
  INFO_HOURS_RANGE: '{{from}}–{{to}} h',
};
