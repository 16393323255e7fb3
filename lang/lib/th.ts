/**
 * Thai prompt; its question has no question mark, as is usual in Thai.
 */
export default {
  DO_YOU_LIKE_THIS_MAP: 'ชอบแผนที่นี้ไหม',
  GO_TO_THE_ORIGINAL_WEBSITE: 'ไปที่เว็บไซต์ต้นฉบับ:',
  DOWNLOAD_APP: 'หรือดาวน์โหลดแอปมือถืออย่างเป็นทางการ:',
  CLOSE: 'ปิด',
};
