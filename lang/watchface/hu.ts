/**
 * Presents the watch face in Hungarian, with formal address in the subtitle.
 */
export default {
  WATCHFACES_TITLE: 'Kovra-számlap',
  WATCHFACES_SUBTITLE: 'Adja hozzá a Kovra-számlapot Apple Watch órájához, és az előrejelzés mindig a csuklóján lesz.',
  WATCHFACES_ADDBUTTON: 'Apple Watch-számlap hozzáadása',
};
