/**
 * Russian accumulation labels; shortened units fit any number before them.
 */
export default {
  ACC_DURATION: 'Период накопления:',
  ACC_HOURS: '{{num}} ч',
  ACC_DAYS: '{{num}} дн.',
};
