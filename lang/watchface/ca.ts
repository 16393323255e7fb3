/**
 * Presents the watch face in Catalan; double quotes spare escaping the apostrophes.
 */
export default {
  WATCHFACES_TITLE: 'Esfera de Kovra',
  WATCHFACES_SUBTITLE: "Afegeix l'esfera de Kovra a l'Apple Watch i porta la previsió al canell.",
  WATCHFACES_ADDBUTTON: "Afegeix l'esfera a l'Apple Watch",
};
