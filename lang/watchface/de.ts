/**
 * Presents the watch face in German, with formal address in the subtitle.
 */
export default {
  WATCHFACES_TITLE: 'Kovra-Zifferblatt',
  WATCHFACES_SUBTITLE: 'Fügen Sie Ihrer Apple Watch das Kovra-Zifferblatt hinzu, und Sie haben die Vorhersage am Handgelenk.',
  WATCHFACES_ADDBUTTON: 'Apple-Watch-Zifferblatt hinzufügen',
};
