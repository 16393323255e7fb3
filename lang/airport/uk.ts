/**
 * Ukrainian texts for airport details; {{icao}} stands undeclined in the two texts that take a
 * code, and METAR stays in Latin letters.
 */
export default {
  AIRPORT_HELIPADS: 'Вертолітні майданчики',
  AIRPORT_LIGHTED: 'Освітлення',
  AIRPORT_MAP_LOCK: 'Зафіксувати мапу',
  AIRPORT_METARS_DETAILED_FORECAST: 'Докладний прогноз для {{icao}}',
  AIRPORT_METARS_DISPLAY_AS_STATION: 'Показати {{icao}} як метеостанцію',
  AIRPORT_NAME: 'Назва аеропорту',
  AIRPORT_SURFACE: 'Покриття',
  DISPLAY_AIRPORT2: 'Показати на мапі',
  NEAREST_METARS: 'Найближчі зведення METAR',
  RUNWAYS: 'Злітні смуги',
  TIME_INFO: 'Відомості про час',
};
