/**
 * Thai labels for accumulation periods, a space parting count and unit.
 */
export default {
  ACC_DURATION: 'ระยะเวลาสะสม:',
  ACC_HOURS: '{{num}} ชั่วโมง',
  ACC_DAYS: '{{num}} วัน',
};
