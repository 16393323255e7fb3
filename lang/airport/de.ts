/*
 * German texts for airport details, with {{icao}} standing for the airport's code in two of them.
 */
import type english from './en';

/**
 * satisfies makes a missing or surplus key a compile error.
 */
export default {
  AIRPORT_HELIPADS: 'Helipads',
  AIRPORT_LIGHTED: 'Befeuert',
  AIRPORT_MAP_LOCK: 'Karte feststellen',
  AIRPORT_METARS_DETAILED_FORECAST: 'Ausführliche Vorhersage für {{icao}}',
  AIRPORT_METARS_DISPLAY_AS_STATION: '{{icao}} als Wetterstation anzeigen',
  AIRPORT_NAME: 'Name des Flughafens',
  AIRPORT_SURFACE: 'Belag',
  DISPLAY_AIRPORT2: 'Auf der Karte anzeigen',
  NEAREST_METARS: 'Nächste METARs',
  RUNWAYS: 'Start- und Landebahnen',
  TIME_INFO: 'Zeitangaben',
} satisfies Record<keyof typeof english, string>;
