/**
 * Presents the watch face in Korean, with particles attached to product names.
 */
export default {
  WATCHFACES_TITLE: 'Kovra 워치 페이스',
  WATCHFACES_SUBTITLE: 'Apple Watch에 Kovra 워치 페이스를 추가하고 손목에서 예보를 확인하세요.',
  WATCHFACES_ADDBUTTON: 'Apple Watch 페이스 추가',
};
