/**
 * Presents the watch face in Indonesian, addressing the reader politely as "Anda".
 */
export default {
  WATCHFACES_TITLE: 'Wajah jam Kovra',
  WATCHFACES_SUBTITLE: 'Tambahkan wajah jam Kovra ke Apple Watch Anda dan lihat prakiraan di pergelangan tangan.',
  WATCHFACES_ADDBUTTON: 'Tambah wajah Apple Watch',
};
