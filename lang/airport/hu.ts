/**
 * Hungarian texts for airport details; {{icao}} opens two of them and bears no ending, the word
 * after it carrying the grammar instead.
 */
export default {
  AIRPORT_HELIPADS: 'Helikopter-leszállók',
  AIRPORT_LIGHTED: 'Kivilágítva',
  AIRPORT_MAP_LOCK: 'Térkép rögzítése',
  AIRPORT_METARS_DETAILED_FORECAST: '{{icao}} részletes előrejelzése',
  AIRPORT_METARS_DISPLAY_AS_STATION: '{{icao}} megjelenítése meteorológiai állomásként',
  AIRPORT_NAME: 'Repülőtér neve',
  AIRPORT_SURFACE: 'Burkolat',
  DISPLAY_AIRPORT2: 'Mutatás a térképen',
  NEAREST_METARS: 'Legközelebbi METAR-ok',
  RUNWAYS: 'Futópályák',
  TIME_INFO: 'Időadatok',
};
