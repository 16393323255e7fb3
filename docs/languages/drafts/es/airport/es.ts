/**
 * Spanish texts for the airport view. The placeholder {{icao}} must keep its exact spelling,
 * braces included, wherever the sentence puts it.
 */
export default {
  AIRPORT_HELIPADS: 'Helisuperficies',
  AIRPORT_LIGHTED: 'Iluminación',
  AIRPORT_MAP_LOCK: 'Bloquear mapa',
  AIRPORT_METARS_DETAILED_FORECAST: 'Previsión detallada para {{icao}}',
  AIRPORT_METARS_DISPLAY_AS_STATION: 'Ver {{icao}} como estación meteorológica',
  AIRPORT_NAME: 'Nombre del aeropuerto',
  AIRPORT_SURFACE: 'Pavimento',
  DISPLAY_AIRPORT2: 'Ver en el mapa',
  NEAREST_METARS: 'METAR cercanos',
  RUNWAYS: 'Pistas',
  TIME_INFO: 'Datos horarios',
};
