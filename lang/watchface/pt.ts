/**
 * Presents the watch face in Portuguese, with an infinitive on the button.
 */
export default {
  WATCHFACES_TITLE: 'Mostrador Kovra',
  WATCHFACES_SUBTITLE: 'Adicione o mostrador Kovra ao seu Apple Watch e tenha a previsão no pulso.',
  WATCHFACES_ADDBUTTON: 'Adicionar mostrador do Apple Watch',
};
