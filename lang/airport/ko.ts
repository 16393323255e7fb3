/**
 * Korean texts for airport details; {{icao}} opens two of them, followed by a space and no
 * particle.
 */
export default {
  AIRPORT_HELIPADS: '헬리패드',
  AIRPORT_LIGHTED: '조명',
  AIRPORT_MAP_LOCK: '지도 고정',
  AIRPORT_METARS_DETAILED_FORECAST: '{{icao}} 상세 예보',
  AIRPORT_METARS_DISPLAY_AS_STATION: '{{icao}} 기상 관측소로 보기',
  AIRPORT_NAME: '공항 이름',
  AIRPORT_SURFACE: '포장 재질',
  DISPLAY_AIRPORT2: '지도에 표시',
  NEAREST_METARS: '가장 가까운 METAR',
  RUNWAYS: '활주로',
  TIME_INFO: '시간 정보',
};
