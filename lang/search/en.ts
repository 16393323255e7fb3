/**
 * English texts for a search box, whose keys also define the set the German table must match. Tips
 * and credits contain HTML, so shown as plain text their tags would be visible; {{link}} sits
 * inside an href and must be replaced with the provider's address.
 */
export default {
  SEARCH_NO_RESULTS_FOUND_FOR: 'No results found for',
  SEARCH_NO_RESULTS_FOUND: 'No results found',
  SEARCH_CLEAR_HISTORY: 'Clear search history',
  SEARCH_TIP_COORDS: 'Search for coordinates to display location on a map',
  SEARCH_TIP_AIRPORT: 'Airports can be found by <b>ICAO</b> or <b>IATA</b> code',
  SEARCH_TIP_ROUTE: 'Use e.g. <b>"LAX JFK"</b> or <b>"LKPR LSZS"</b> to display flying route',
  SEARCH_TIP_HURRICANE: 'Search for name of active <b>hurricane</b> or <b>tropical cyclone</b>',
  SEARCH_FILTER_ALL: 'All',
  SEARCH_FILTER_AIRPORTS: 'Airports',
  SEARCH_FILTER_WX_STATIONS: 'Wx Stations',
  SEARCH_FILTER_WEBCAMS: 'Webcams',
  SEARCH_FILTER_KITE_SURF_WS: 'Kite, Surf, WS',
  SEARCH_FILTER_PARAGLIDING: 'Paragl.',
  SEARCH_DATA_SURF_PROVIDER: 'Surfing spots provided by <a href="{{link}}" target="_blank">Stormrider</a>',
  SEARCH_DATA_PG_PROVIDER:
    'Paragliding spots provided by <a href="{{link}}" target="_blank">Paragliding Earth</a>',
};
