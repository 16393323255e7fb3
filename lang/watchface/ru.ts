/**
 * Presents the watch face in Russian, with formal address and an infinitive button.
 */
export default {
  WATCHFACES_TITLE: 'Циферблат Kovra',
  WATCHFACES_SUBTITLE: 'Добавьте циферблат Kovra на Apple Watch, и прогноз всегда будет у вас на запястье.',
  WATCHFACES_ADDBUTTON: 'Добавить циферблат Apple Watch',
};
