/**
 * Japanese texts for airport details; the particle follows {{icao}} without a space in the two
 * texts that use it.
 */
export default {
  AIRPORT_HELIPADS: 'ヘリパッド',
  AIRPORT_LIGHTED: '照明',
  AIRPORT_MAP_LOCK: '地図をロック',
  AIRPORT_METARS_DETAILED_FORECAST: '{{icao}}の詳細予報',
  AIRPORT_METARS_DISPLAY_AS_STATION: '{{icao}}を気象観測所として表示',
  AIRPORT_NAME: '空港名',
  AIRPORT_SURFACE: '路面',
  DISPLAY_AIRPORT2: '地図に表示',
  NEAREST_METARS: '最寄りのMETAR',
  RUNWAYS: '滑走路',
  TIME_INFO: '時刻情報',
};
