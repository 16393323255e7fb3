/**
 * Presents the watch face in Bulgarian; product names stay in Latin script.
 */
export default {
  WATCHFACES_TITLE: 'Циферблат Kovra',
  WATCHFACES_SUBTITLE: 'Добавете циферблата Kovra към своя Apple Watch и носете прогнозата на китката си.',
  WATCHFACES_ADDBUTTON: 'Добави циферблат за Apple Watch',
};
