/**
 * Bulgarian texts for the airport view. The keys and the placeholder {{icao}} must stay as they
 * are, since only the wording around them is translated.
 */
export default {
  AIRPORT_HELIPADS: 'Вертолетни площадки',
  AIRPORT_LIGHTED: 'Осветление',
  AIRPORT_MAP_LOCK: 'Заключи картата',
  AIRPORT_METARS_DETAILED_FORECAST: 'Подробна прогноза за {{icao}}',
  AIRPORT_METARS_DISPLAY_AS_STATION: 'Покажи {{icao}} като метеостанция',
  AIRPORT_NAME: 'Име на летището',
  AIRPORT_SURFACE: 'Настилка',
  DISPLAY_AIRPORT2: 'Покажи на картата',
  NEAREST_METARS: 'Най-близки METAR',
  RUNWAYS: 'Писти',
  TIME_INFO: 'Часова информация',
};
