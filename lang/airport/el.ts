/**
 * Greek texts for airport details; two of them hold {{icao}}, which has to survive any rewording,
 * and METAR stays in Latin letters.
 */
export default {
  AIRPORT_HELIPADS: 'Πεδία ελικοπτέρων',
  AIRPORT_LIGHTED: 'Φωτισμός',
  AIRPORT_MAP_LOCK: 'Κλείδωμα χάρτη',
  AIRPORT_METARS_DETAILED_FORECAST: 'Αναλυτική πρόγνωση για {{icao}}',
  AIRPORT_METARS_DISPLAY_AS_STATION: 'Προβολή του {{icao}} ως μετεωρολογικού σταθμού',
  AIRPORT_NAME: 'Όνομα αεροδρομίου',
  AIRPORT_SURFACE: 'Οδόστρωμα',
  DISPLAY_AIRPORT2: 'Εμφάνιση στον χάρτη',
  NEAREST_METARS: 'Πλησιέστερα METAR',
  RUNWAYS: 'Διάδρομοι',
  TIME_INFO: 'Στοιχεία ώρας',
};
