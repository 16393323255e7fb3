/**
 * Presents the watch face in Finnish, where Apple Watch takes case endings.
 */
export default {
  WATCHFACES_TITLE: 'Kovra-kellotaulu',
  WATCHFACES_SUBTITLE: 'Lisää Kovra-kellotaulu Apple Watchiisi, niin ennuste on ranteessasi.',
  WATCHFACES_ADDBUTTON: 'Lisää Apple Watch -kellotaulu',
};
