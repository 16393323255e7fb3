/**
 * Presents the watch face in Simplified Chinese, addressing the reader politely.
 */
export default {
  WATCHFACES_TITLE: 'Kovra 表盘',
  WATCHFACES_SUBTITLE: '将 Kovra 表盘添加到您的 Apple Watch，抬腕即可查看预报。',
  WATCHFACES_ADDBUTTON: '添加 Apple Watch 表盘',
};
