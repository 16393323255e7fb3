/**
 * Spanish prompt using informal "tú"; the question needs both its marks.
 */
export default {
  DO_YOU_LIKE_THIS_MAP: '¿Te gusta este mapa?',
  GO_TO_THE_ORIGINAL_WEBSITE: 'Ve al sitio web original:',
  DOWNLOAD_APP: 'O descarga la app móvil oficial:',
  CLOSE: 'cerrar',
};
