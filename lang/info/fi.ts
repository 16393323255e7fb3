/**
 * Finnish timing phrases; IN means "time left" and carries its own colon.
 */
export default {
  NOW_AT_ANY_MOMENT: 'minä hetkenä hyvänsä',
  IN: 'aikaa jäljellä:',
  INFO_HOURS_RANGE: '{{from}}–{{to}} h',
};
