/**
 * Polish texts for the airport view. The placeholder {{icao}} is not inflected, so the sentence
 * around it has to work with the bare code.
 */
export default {
  AIRPORT_HELIPADS: 'Lądowiska śmigłowców',
  AIRPORT_LIGHTED: 'Oświetlenie',
  AIRPORT_MAP_LOCK: 'Zablokuj mapę',
  AIRPORT_METARS_DETAILED_FORECAST: 'Szczegółowa prognoza dla {{icao}}',
  AIRPORT_METARS_DISPLAY_AS_STATION: 'Pokaż {{icao}} jako stację pogodową',
  AIRPORT_NAME: 'Nazwa lotniska',
  AIRPORT_SURFACE: 'Nawierzchnia',
  DISPLAY_AIRPORT2: 'Pokaż na mapie',
  NEAREST_METARS: 'Najbliższe depesze METAR',
  RUNWAYS: 'Pasy startowe',
  TIME_INFO: 'Informacje o czasie',
};
