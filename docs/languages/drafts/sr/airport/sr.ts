/**
 * Serbian texts for the airport view, in Cyrillic script. The placeholder {{icao}} stays in Latin
 * letters, or it would no longer match.
 */
export default {
  AIRPORT_HELIPADS: 'Хелидроми',
  AIRPORT_LIGHTED: 'Осветљење',
  AIRPORT_MAP_LOCK: 'Закључај мапу',
  AIRPORT_METARS_DETAILED_FORECAST: 'Детаљна прогноза за {{icao}}',
  AIRPORT_METARS_DISPLAY_AS_STATION: 'Прикажи {{icao}} као метео-станицу',
  AIRPORT_NAME: 'Назив аеродрома',
  AIRPORT_SURFACE: 'Подлога',
  DISPLAY_AIRPORT2: 'Прикажи на мапи',
  NEAREST_METARS: 'Најближи METAR извештаји',
  RUNWAYS: 'Писте',
  TIME_INFO: 'Локално време',
};
