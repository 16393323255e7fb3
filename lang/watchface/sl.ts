/**
 * Presents the watch face in Slovenian, inflecting the noun and not the names.
 */
export default {
  WATCHFACES_TITLE: 'Številčnica Kovra',
  WATCHFACES_SUBTITLE: 'Dodajte številčnico Kovra v uro Apple Watch in imejte napoved na zapestju.',
  WATCHFACES_ADDBUTTON: 'Dodaj številčnico za Apple Watch',
};
