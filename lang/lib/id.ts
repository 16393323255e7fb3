/**
 * Indonesian prompt sending map viewers to the original site or app.
 */
export default {
  DO_YOU_LIKE_THIS_MAP: 'Suka dengan peta ini?',
  GO_TO_THE_ORIGINAL_WEBSITE: 'Kunjungi situs web aslinya:',
  DOWNLOAD_APP: 'Atau unduh aplikasi seluler resminya:',
  CLOSE: 'tutup',
};
