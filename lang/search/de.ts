/*
 * German texts for a search box: empty results, history, tips, filter names and data credits. The
 * English table is imported as a type only, so it adds nothing at run time.
 */
import type english from './en';

/**
 * The closing satisfies check makes a missing or extra key a compile error, so add or rename keys
 * in both languages together.
 */
export default {
  SEARCH_NO_RESULTS_FOUND_FOR: 'Keine Ergebnisse für',
  SEARCH_NO_RESULTS_FOUND: 'Keine Ergebnisse',
  SEARCH_CLEAR_HISTORY: 'Suchverlauf löschen',
  SEARCH_TIP_COORDS: 'Suche nach Koordinaten, um den Ort auf der Karte zu sehen',
  SEARCH_TIP_AIRPORT: 'Flughäfen findest du mit ihrem <b>ICAO</b>- oder <b>IATA</b>-Code',
  SEARCH_TIP_ROUTE: 'Mit z. B. <b>"LAX JFK"</b> oder <b>"LKPR LSZS"</b> siehst du eine Flugroute',
  SEARCH_TIP_HURRICANE:
    'Suche nach dem Namen eines aktiven <b>Hurrikans</b> oder <b>tropischen Wirbelsturms</b>',
  SEARCH_FILTER_ALL: 'Alle',
  SEARCH_FILTER_AIRPORTS: 'Flughäfen',
  SEARCH_FILTER_WX_STATIONS: 'Wetterstationen',
  SEARCH_FILTER_WEBCAMS: 'Webcams',
  SEARCH_FILTER_KITE_SURF_WS: 'Kite, Surf, WS',
  SEARCH_FILTER_PARAGLIDING: 'Gleitschirm',
  SEARCH_DATA_SURF_PROVIDER: 'Surfspots von <a href="{{link}}" target="_blank">Stormrider</a>',
  SEARCH_DATA_PG_PROVIDER: 'Gleitschirmplätze von <a href="{{link}}" target="_blank">Paragliding Earth</a>',
} satisfies Record<keyof typeof english, string>;
