/**
 * Presents the watch face in Greek; the button uses a noun phrase.
 */
export default {
  WATCHFACES_TITLE: 'Πρόσοψη ρολογιού Kovra',
  WATCHFACES_SUBTITLE: 'Προσθέστε την πρόσοψη Kovra στο Apple Watch και έχετε την πρόγνωση στον καρπό σας.',
  WATCHFACES_ADDBUTTON: 'Προσθήκη πρόσοψης Apple Watch',
};
