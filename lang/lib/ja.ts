/**
 * Japanese prompt; unlike the English, its site and app lines take no colon.
 */
export default {
  DO_YOU_LIKE_THIS_MAP: 'この地図は気に入りましたか？',
  GO_TO_THE_ORIGINAL_WEBSITE: '元のウェブサイトへ',
  DOWNLOAD_APP: 'または公式モバイルアプリをダウンロード',
  CLOSE: '閉じる',
};
