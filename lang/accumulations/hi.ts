/**
 * Hindi labels for accumulation periods; {{num}} stands before each unit.
 */
export default {
  ACC_DURATION: 'संचय की अवधि:',
  ACC_HOURS: '{{num}} घंटे',
  ACC_DAYS: '{{num}} दिन',
};
