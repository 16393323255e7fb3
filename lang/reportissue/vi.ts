/**
 * Vietnamese strings for the problem-report form, addressing the user as "bạn". Tone marks change
 * the meaning of words, so they must survive any edit, as must {{detail}}, which carries the
 * reason for a failed send.
 */
export default {
  REPORT_ISSUE_DESCRIPTION: 'Báo cáo hữu ích nhất là báo cáo có ảnh chụp màn hình hoặc video về sự cố, kèm mô tả ngắn về lỗi và cách tái hiện.',
  REPORT_ISSUE_PLACEHOLDER: 'Mô tả sự cố bạn gặp phải...',
  REPORT_ISSUE_MAX_SIZE: 'Kích thước tệp tối đa là 20MB',
  REPORT_ISSUE_ATTACH: 'Đính kèm ảnh chụp màn hình hoặc video',
  REPORT_ISSUE_FULLSCREEN_PREVIEW: 'Xem trước toàn màn hình',
  REPORT_ISSUE_SUCCESS: 'Cảm ơn bạn đã báo lỗi! Chúng tôi sẽ xem xét.',
  REPORT_ISSUE_FAILED: 'Lỗi khi gửi báo cáo sự cố: {{detail}}',
  REPORT_ISSUE_UPLOADING: 'Đang tải tệp lên:',
  REPORT_ISSUE_SEND: 'Gửi báo cáo lỗi',
  REPORT_ISSUE_SEND_NEW: 'Gửi báo cáo mới',
};
