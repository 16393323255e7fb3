/**
 * Presents the watch face in Romanian, with a formal imperative in the subtitle.
 */
export default {
  WATCHFACES_TITLE: 'Cadran Kovra',
  WATCHFACES_SUBTITLE: 'Adăugați cadranul Kovra pe Apple Watch și aveți prognoza la încheietură.',
  WATCHFACES_ADDBUTTON: 'Adaugă cadranul Apple Watch',
};
