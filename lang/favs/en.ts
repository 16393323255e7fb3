/**
 * English texts for favourites, and the reference for the translations. The alert and how-to texts
 * hold markup, and {{icon}} stands where the symbol goes; translations must repeat these marks.
 * FAVS_RENAME_SHORT only states the minimum of 3 characters, so a new limit has to be written here
 * as well.
 */
export default {
  FAVS_ALERT_DELETED: 'Alert has been deleted.',
  FAVS_ALERT_SAVED:
    '<p>Your Alert has been saved</p><p>Kovra will send you notification or an email several days ahead, if your conditions are met.</p>',
  FAVS_FILTER_AIRPORTS: 'Airports',
  FAVS_FILTER_ALL: 'All',
  FAVS_FILTER_PLACES: 'Places',
  FAVS_FILTER_ROUTES: 'Routes',
  FAVS_FILTER_STATIONS: 'Stations',
  FAVS_FILTER_WEBCAMS: 'Webcams',
  FAVS_HOW_TO_ADD:
    '<b>How to add a favorite:</b><br />1) Click anywhere on a map or open detailed forecast for a location<br />2) Click on "{{icon}}" icon right of a search input',
  FAVS_LOADING_ERROR: 'Error loading your fav item. Try again later.',
  FAVS_NOT_IN_SYNC2: 'Not saved',
  FAVS_PIN: 'Pin favorite',
  FAVS_PIN_TOP: 'Pin to top',
  FAVS_RENAME: 'Rename',
  FAVS_RENAME_ERROR: 'It seems our servers are not available at the moment. Try again later.',
  FAVS_RENAME_GENERAL_ERROR: 'An unexpected error occurred. Try again later.',
  FAVS_RENAME_SHORT: 'The name must be at least 3 characters long',
  FAVS_SAVE_TO_CLOUD: 'Save to cloud',
  FAVS_UNPIN_TOP: 'Unpin from top',
  SEARCH_FAVOURITE: 'Search favorites',
};
