/**
 * Presents the watch face in Slovak, with a formal subtitle and infinitive button.
 */
export default {
  WATCHFACES_TITLE: 'Ciferník Kovra',
  WATCHFACES_SUBTITLE: 'Pridajte si do Apple Watch ciferník Kovra a majte predpoveď na zápästí.',
  WATCHFACES_ADDBUTTON: 'Pridať ciferník Apple Watch',
};
