/**
 * Italian texts for the airport view. The placeholder {{icao}} stays untranslated; double quotes
 * enclose the one text that has a straight apostrophe.
 */
export default {
  AIRPORT_HELIPADS: 'Elisuperfici',
  AIRPORT_LIGHTED: 'Illuminazione',
  AIRPORT_MAP_LOCK: 'Blocca la mappa',
  AIRPORT_METARS_DETAILED_FORECAST: 'Previsione dettagliata per {{icao}}',
  AIRPORT_METARS_DISPLAY_AS_STATION: 'Mostra {{icao}} come stazione meteo',
  AIRPORT_NAME: "Nome dell'aeroporto",
  AIRPORT_SURFACE: 'Pavimentazione',
  DISPLAY_AIRPORT2: 'Mostra sulla mappa',
  NEAREST_METARS: 'METAR più vicini',
  RUNWAYS: 'Piste',
  TIME_INFO: 'Effemeridi',
};
