/**
 * Greek accumulation labels, whose shortened units end in a full stop.
 */
export default {
  ACC_DURATION: 'Διάστημα άθροισης:',
  ACC_HOURS: '{{num}} ώρ.',
  ACC_DAYS: '{{num}} ημ.',
};
