/**
 * Presents the watch face in Traditional Chinese, with spaces around Latin names.
 */
export default {
  WATCHFACES_TITLE: 'Kovra 錶面',
  WATCHFACES_SUBTITLE: '將 Kovra 錶面加入您的 Apple Watch，抬腕就能看預報。',
  WATCHFACES_ADDBUTTON: '加入 Apple Watch 錶面',
};
