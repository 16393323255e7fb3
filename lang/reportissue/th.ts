/**
 * Thai strings for the problem-report form. Thai puts no spaces between words and uses no full
 * stop, so the spaces present separate phrases, and the sentences end without punctuation on
 * purpose.
 */
export default {
  REPORT_ISSUE_DESCRIPTION: 'รายงานที่มีประโยชน์ที่สุดควรมีภาพหน้าจอหรือวิดีโอของปัญหา พร้อมคำอธิบายสั้น ๆ ว่ามีอะไรผิดปกติและทำอย่างไรจึงเกิดซ้ำ',
  REPORT_ISSUE_PLACEHOLDER: 'อธิบายปัญหาที่คุณพบ...',
  REPORT_ISSUE_MAX_SIZE: 'ขนาดไฟล์สูงสุด 20MB',
  REPORT_ISSUE_ATTACH: 'แนบภาพหน้าจอหรือวิดีโอ',
  REPORT_ISSUE_FULLSCREEN_PREVIEW: 'ตัวอย่างแบบเต็มหน้าจอ',
  REPORT_ISSUE_SUCCESS: 'ขอบคุณที่รายงาน! เราจะตรวจสอบให้',
  REPORT_ISSUE_FAILED: 'ส่งรายงานปัญหาไม่สำเร็จ: {{detail}}',
  REPORT_ISSUE_UPLOADING: 'กำลังอัปโหลดไฟล์:',
  REPORT_ISSUE_SEND: 'ส่งรายงานข้อผิดพลาด',
  REPORT_ISSUE_SEND_NEW: 'ส่งรายงานใหม่',
};
