/**
 * Presents the watch face in French, with formal address and an infinitive button.
 */
export default {
  WATCHFACES_TITLE: 'Cadran Kovra',
  WATCHFACES_SUBTITLE: 'Ajoutez le cadran Kovra à votre Apple Watch pour avoir la prévision au poignet.',
  WATCHFACES_ADDBUTTON: 'Ajouter le cadran Apple Watch',
};
