/**
 * Presents the watch face in Ukrainian; the typographic apostrophe needs no escaping.
 */
export default {
  WATCHFACES_TITLE: 'Циферблат Kovra',
  WATCHFACES_SUBTITLE: 'Додайте циферблат Kovra на свій Apple Watch і майте прогноз на зап’ясті.',
  WATCHFACES_ADDBUTTON: 'Додати циферблат Apple Watch',
};
