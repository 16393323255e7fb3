/**
 * Presents the watch face in Vietnamese with title, invitation and button label.
 */
export default {
  WATCHFACES_TITLE: 'Mặt đồng hồ Kovra',
  WATCHFACES_SUBTITLE: 'Thêm mặt đồng hồ Kovra vào Apple Watch để xem dự báo ngay trên cổ tay.',
  WATCHFACES_ADDBUTTON: 'Thêm mặt đồng hồ Apple Watch',
};
