/**
 * Traditional Chinese strings for the problem-report form. Punctuation is full-width, including
 * the colon directly before {{detail}}, which therefore needs no space.
 */
export default {
  REPORT_ISSUE_DESCRIPTION: '最有幫助的回報會附上問題的螢幕截圖或影片，並簡短說明哪裡出錯以及如何重現。',
  REPORT_ISSUE_PLACEHOLDER: '說明您遇到的問題……',
  REPORT_ISSUE_MAX_SIZE: '檔案大小上限為 20MB',
  REPORT_ISSUE_ATTACH: '附加螢幕截圖或影片',
  REPORT_ISSUE_FULLSCREEN_PREVIEW: '全螢幕預覽',
  REPORT_ISSUE_SUCCESS: '感謝您的回報！我們會著手調查。',
  REPORT_ISSUE_FAILED: '無法傳送問題回報：{{detail}}',
  REPORT_ISSUE_UPLOADING: '正在上傳檔案：',
  REPORT_ISSUE_SEND: '傳送錯誤回報',
  REPORT_ISSUE_SEND_NEW: '傳送新的回報',
};
