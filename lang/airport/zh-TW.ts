/**
 * Traditional Chinese texts for airport details; {{icao}} opens one text and closes another, set
 * off by a space.
 */
export default {
  AIRPORT_HELIPADS: '直升機坪',
  AIRPORT_LIGHTED: '燈光設備',
  AIRPORT_MAP_LOCK: '鎖定地圖',
  AIRPORT_METARS_DETAILED_FORECAST: '{{icao}} 的詳細預報',
  AIRPORT_METARS_DISPLAY_AS_STATION: '以氣象站顯示 {{icao}}',
  AIRPORT_NAME: '機場名稱',
  AIRPORT_SURFACE: '道面',
  DISPLAY_AIRPORT2: '在地圖上顯示',
  NEAREST_METARS: '最近的 METAR',
  RUNWAYS: '跑道',
  TIME_INFO: '時間資訊',
};
