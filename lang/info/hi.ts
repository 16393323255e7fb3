/**
 * Hindi timing phrases; the IN entry means "time remaining".
 */
export default {
  NOW_AT_ANY_MOMENT: 'अब किसी भी पल',
  IN: 'शेष समय',
  INFO_HOURS_RANGE: '{{from}}–{{to}} घंटे',
};
