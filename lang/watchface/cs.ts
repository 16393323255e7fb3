/**
 * Presents the watch face in Czech, with the formal imperative in the subtitle.
 */
export default {
  WATCHFACES_TITLE: 'Ciferník Kovra',
  WATCHFACES_SUBTITLE: 'Přidejte si do Apple Watch ciferník Kovra a mějte předpověď na zápěstí.',
  WATCHFACES_ADDBUTTON: 'Přidat ciferník Apple Watch',
};
