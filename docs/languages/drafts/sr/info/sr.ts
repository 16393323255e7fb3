/**
 * Serbian wording, in Cyrillic, for something imminent or due after a while.
 */
export default {
  NOW_AT_ANY_MOMENT: 'сваког тренутка',
  IN: 'за',
};
