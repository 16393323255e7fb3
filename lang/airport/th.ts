/**
 * Thai texts for airport details; spaces set {{icao}} and METAR off from the Thai words, which are
 * themselves written without gaps.
 */
export default {
  AIRPORT_HELIPADS: 'ลานจอดเฮลิคอปเตอร์',
  AIRPORT_LIGHTED: 'มีไฟส่องสว่าง',
  AIRPORT_MAP_LOCK: 'ล็อกแผนที่',
  AIRPORT_METARS_DETAILED_FORECAST: 'พยากรณ์โดยละเอียดของ {{icao}}',
  AIRPORT_METARS_DISPLAY_AS_STATION: 'แสดง {{icao}} เป็นสถานีตรวจอากาศ',
  AIRPORT_NAME: 'ชื่อสนามบิน',
  AIRPORT_SURFACE: 'วัสดุพื้นผิว',
  DISPLAY_AIRPORT2: 'แสดงบนแผนที่',
  NEAREST_METARS: 'METAR ที่ใกล้ที่สุด',
  RUNWAYS: 'ทางวิ่ง',
  TIME_INFO: 'ข้อมูลเวลา',
};
