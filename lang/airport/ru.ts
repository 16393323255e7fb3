/**
 * Russian texts for airport details; runways go by their usual abbreviation, and {{icao}} stands
 * undeclined in the two texts that take a code.
 */
export default {
  AIRPORT_HELIPADS: 'Вертолётные площадки',
  AIRPORT_LIGHTED: 'Освещение',
  AIRPORT_MAP_LOCK: 'Зафиксировать карту',
  AIRPORT_METARS_DETAILED_FORECAST: 'Подробный прогноз для {{icao}}',
  AIRPORT_METARS_DISPLAY_AS_STATION: 'Показать {{icao}} как метеостанцию',
  AIRPORT_NAME: 'Название аэропорта',
  AIRPORT_SURFACE: 'Покрытие',
  DISPLAY_AIRPORT2: 'Показать на карте',
  NEAREST_METARS: 'Ближайшие сводки METAR',
  RUNWAYS: 'ВПП',
  TIME_INFO: 'Время',
};
