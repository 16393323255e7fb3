/**
 * Presents the watch face in Italian, addressing the reader informally throughout.
 */
export default {
  WATCHFACES_TITLE: 'Quadrante Kovra',
  WATCHFACES_SUBTITLE: 'Aggiungi il quadrante Kovra al tuo Apple Watch e avrai la previsione al polso.',
  WATCHFACES_ADDBUTTON: 'Aggiungi il quadrante per Apple Watch',
};
