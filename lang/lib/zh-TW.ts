/**
 * Traditional Chinese prompt; its punctuation is full-width, so no spaces follow.
 */
export default {
  DO_YOU_LIKE_THIS_MAP: '喜歡這張地圖嗎？',
  GO_TO_THE_ORIGINAL_WEBSITE: '前往原始網站：',
  DOWNLOAD_APP: '或下載官方行動 App：',
  CLOSE: '關閉',
};
