/**
 * Czech texts for the airport view. The placeholder {{icao}} stays untranslated and may stand
 * wherever the Czech sentence needs it.
 */
export default {
  AIRPORT_HELIPADS: 'Plochy pro vrtulníky',
  AIRPORT_LIGHTED: 'Osvětlení',
  AIRPORT_MAP_LOCK: 'Zamknout mapu',
  AIRPORT_METARS_DETAILED_FORECAST: 'Podrobná předpověď pro {{icao}}',
  AIRPORT_METARS_DISPLAY_AS_STATION: 'Zobrazit {{icao}} jako meteostanici',
  AIRPORT_NAME: 'Název letiště',
  AIRPORT_SURFACE: 'Povrch',
  DISPLAY_AIRPORT2: 'Zobrazit na mapě',
  NEAREST_METARS: 'Nejbližší zprávy METAR',
  RUNWAYS: 'Dráhy',
  TIME_INFO: 'Časové údaje',
};
