/**
 * Presents the watch face in Lithuanian, with a formal subtitle and infinitive button.
 */
export default {
  WATCHFACES_TITLE: 'Kovra ciferblatas',
  WATCHFACES_SUBTITLE: 'Pridėkite Kovra ciferblatą į savo Apple Watch ir turėkite prognozę ant riešo.',
  WATCHFACES_ADDBUTTON: 'Pridėti Apple Watch ciferblatą',
};
