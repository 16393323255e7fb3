/**
 * French texts for the airport view. The placeholder {{icao}} must stay as it is, and apostrophes
 * are typographic, so they need no escaping.
 */
export default {
  AIRPORT_HELIPADS: 'Hélisurfaces',
  AIRPORT_LIGHTED: 'Balisage lumineux',
  AIRPORT_MAP_LOCK: 'Verrouiller la carte',
  AIRPORT_METARS_DETAILED_FORECAST: 'Prévision détaillée pour {{icao}}',
  AIRPORT_METARS_DISPLAY_AS_STATION: 'Afficher {{icao}} comme station météo',
  AIRPORT_NAME: 'Nom de l’aéroport',
  AIRPORT_SURFACE: 'Revêtement',
  DISPLAY_AIRPORT2: 'Voir sur la carte',
  NEAREST_METARS: 'METAR à proximité',
  RUNWAYS: 'Pistes',
  TIME_INFO: 'Éphémérides',
};
