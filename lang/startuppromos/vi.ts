/**
 * Warns in Vietnamese that this version soon stops working, with two bold parts.
 */
export default {
  STARTUP_OBSOLETE_APP: 'Phiên bản ứng dụng Kovra này đã <b>lỗi thời</b> và sẽ sớm ngừng hoạt động. Bạn vui lòng <b>cập nhật ứng dụng Kovra</b> lên phiên bản mới nhất.',
};
