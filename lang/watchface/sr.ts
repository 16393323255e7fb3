/**
 * Presents the watch face in Serbian, written in Cyrillic with Latin product names.
 */
export default {
  WATCHFACES_TITLE: 'Kovra бројчаник',
  WATCHFACES_SUBTITLE: 'Додајте Kovra бројчаник на свој Apple Watch и имајте прогнозу на руци.',
  WATCHFACES_ADDBUTTON: 'Додај бројчаник за Apple Watch',
};
