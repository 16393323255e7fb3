/**
 * Presents the watch face in Dutch, addressing the reader formally with "uw".
 */
export default {
  WATCHFACES_TITLE: 'Kovra-wijzerplaat',
  WATCHFACES_SUBTITLE: 'Zet de Kovra-wijzerplaat op uw Apple Watch en bekijk de verwachting op uw pols.',
  WATCHFACES_ADDBUTTON: 'Apple Watch-wijzerplaat toevoegen',
};
