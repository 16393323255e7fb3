/**
 * Presents the watch face in Japanese, without spaces around the product names.
 */
export default {
  WATCHFACES_TITLE: 'Kovraの文字盤',
  WATCHFACES_SUBTITLE: 'Apple WatchにKovraの文字盤を追加すると、手元で予報を確認できます。',
  WATCHFACES_ADDBUTTON: 'Apple Watchの文字盤を追加',
};
