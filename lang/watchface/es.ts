/**
 * Presents the watch face in Spanish, with informal address in the subtitle.
 */
export default {
  WATCHFACES_TITLE: 'Esfera de Kovra',
  WATCHFACES_SUBTITLE: 'Añade la esfera de Kovra a tu Apple Watch y lleva la previsión en la muñeca.',
  WATCHFACES_ADDBUTTON: 'Añadir esfera de Apple Watch',
};
