/**
 * Presents the watch face in Thai, with spaces around the Latin names.
 */
export default {
  WATCHFACES_TITLE: 'หน้าปัดนาฬิกา Kovra',
  WATCHFACES_SUBTITLE: 'เพิ่มหน้าปัด Kovra ใน Apple Watch แล้วดูพยากรณ์ได้บนข้อมือ',
  WATCHFACES_ADDBUTTON: 'เพิ่มหน้าปัด Apple Watch',
};
