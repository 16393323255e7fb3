/**
 * English texts for airport details, whose keys and {{icao}} marks are the measure that the
 * translations are checked against.
 */
export default {
  AIRPORT_HELIPADS: 'Helipads',
  AIRPORT_LIGHTED: 'Lighted',
  AIRPORT_MAP_LOCK: 'Lock map',
  AIRPORT_METARS_DETAILED_FORECAST: 'Detailed forecast for {{icao}}',
  AIRPORT_METARS_DISPLAY_AS_STATION: 'Display {{icao}} as weather station',
  AIRPORT_NAME: 'Airport name',
  AIRPORT_SURFACE: 'Surface',
  DISPLAY_AIRPORT2: 'Show on map',
  NEAREST_METARS: 'Nearest METARs',
  RUNWAYS: 'Runways',
  TIME_INFO: 'Time info',
};
