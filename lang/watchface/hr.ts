/**
 * Presents the watch face in Croatian, with a formal subtitle and shorter button.
 */
export default {
  WATCHFACES_TITLE: 'Kovra brojčanik',
  WATCHFACES_SUBTITLE: 'Dodajte Kovra brojčanik na svoj Apple Watch i imajte prognozu na zapešću.',
  WATCHFACES_ADDBUTTON: 'Dodaj brojčanik za Apple Watch',
};
