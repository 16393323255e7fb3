/**
 * Presents the watch face in Polish, with informal imperatives in subtitle and button.
 */
export default {
  WATCHFACES_TITLE: 'Tarcza zegarka Kovra',
  WATCHFACES_SUBTITLE: 'Dodaj tarczę Kovra do swojego Apple Watch i miej prognozę na nadgarstku.',
  WATCHFACES_ADDBUTTON: 'Dodaj tarczę Apple Watch',
};
