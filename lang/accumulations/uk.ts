/**
 * Ukrainian accumulation labels; shortened units fit any number before them.
 */
export default {
  ACC_DURATION: 'Тривалість накопичення:',
  ACC_HOURS: '{{num}} год',
  ACC_DAYS: '{{num}} дн.',
};
