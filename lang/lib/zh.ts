/**
 * Simplified Chinese prompt; its punctuation is full-width, so no spaces follow.
 */
export default {
  DO_YOU_LIKE_THIS_MAP: '喜欢这张地图吗？',
  GO_TO_THE_ORIGINAL_WEBSITE: '访问原网站：',
  DOWNLOAD_APP: '或下载官方手机应用：',
  CLOSE: '关闭',
};
