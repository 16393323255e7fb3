/**
 * Vietnamese prompt; colons introduce the original site and the mobile app.
 */
export default {
  DO_YOU_LIKE_THIS_MAP: 'Bạn thích bản đồ này chứ?',
  GO_TO_THE_ORIGINAL_WEBSITE: 'Đến trang web gốc:',
  DOWNLOAD_APP: 'Hoặc tải ứng dụng di động chính thức:',
  CLOSE: 'đóng',
};
