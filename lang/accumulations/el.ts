export default {
  ACC_DURATION: 'Διάστημα άθροισης:',
  ACC_HOURS: '{{num}} ώρες',
  ACC_DAYS: '{{num}} ημέρες',
};
