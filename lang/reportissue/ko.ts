/**
 * Korean strings for the problem-report form, with polite sentences for messages and short noun or
 * verb forms on buttons. Keep {{detail}} untouched.
 */
export default {
  REPORT_ISSUE_DESCRIPTION: '문제의 스크린샷이나 동영상과 함께 무엇이 잘못되었고 어떻게 재현하는지 간단히 적어 주시면 가장 도움이 됩니다.',
  REPORT_ISSUE_PLACEHOLDER: '발생한 문제를 설명해 주세요...',
  REPORT_ISSUE_MAX_SIZE: '최대 파일 크기는 20MB입니다',
  REPORT_ISSUE_ATTACH: '스크린샷 또는 동영상 첨부',
  REPORT_ISSUE_FULLSCREEN_PREVIEW: '전체 화면 미리보기',
  REPORT_ISSUE_SUCCESS: '신고해 주셔서 감사합니다! 확인해 보겠습니다.',
  REPORT_ISSUE_FAILED: '문제 신고를 보내지 못했습니다: {{detail}}',
  REPORT_ISSUE_UPLOADING: '파일 업로드 중:',
  REPORT_ISSUE_SEND: '오류 신고 보내기',
  REPORT_ISSUE_SEND_NEW: '새 신고 보내기',
};
