/**
 * Icelandic texts for the airport view. The placeholder {{icao}} must stay exactly as written,
 * whatever the word order around it.
 */
export default {
  AIRPORT_HELIPADS: 'Þyrlupallar',
  AIRPORT_LIGHTED: 'Ljós',
  AIRPORT_MAP_LOCK: 'Læsa korti',
  AIRPORT_METARS_DETAILED_FORECAST: 'Ítarleg spá fyrir {{icao}}',
  AIRPORT_METARS_DISPLAY_AS_STATION: 'Sýna {{icao}} sem veðurstöð',
  AIRPORT_NAME: 'Heiti flugvallar',
  AIRPORT_SURFACE: 'Slitlag',
  DISPLAY_AIRPORT2: 'Sýna á korti',
  NEAREST_METARS: 'Næstu METAR-skeyti',
  RUNWAYS: 'Flugbrautir',
  TIME_INFO: 'Tímaupplýsingar',
};
