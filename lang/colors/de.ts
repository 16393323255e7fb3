/*
 * German texts for editing an overlay's colours, including the messages for wrong input and failed
 * saving.
 */
import type english from './en';

/**
 * satisfies holds the keys to those of the English table. {{name}} in COLORS_MODIFIED must stay as
 * it is. The gradient message spells out the expected form, such as [10, [255, 0, 0, 255]], so it
 * has to change along with that format.
 */
export default {
  COLORS_SELECT_OVERLAY: 'Ebene wählen:',
  COLORS_ADD_LINE: 'Neue Zeile hinzufügen',
  COLORS_IMPORT_EXPORT: 'Farben importieren/exportieren',
  COLORS_LOAD_DEFAULT: 'Standardfarben laden',
  COLORS_SAVE: 'Erstellte Farben speichern',
  COLORS_DEV_INFO:
    'Hier kannst du den erstellten Farbverlauf exportieren oder einen importieren, sofern er das richtige Format hat. Kopiere dazu den Inhalt des Textfelds oder füge ihn ein:',
  COLORS_IMPORT_GRADIENT: 'Farbverlauf importieren',
  COLORS_CHANGE_VALUE: 'Wert ändern',
  COLORS_CHANGE_COLOR: 'Farbe ändern',
  COLORS_CLOSE_PICKER: 'Farbauswahl schließen',
  COLORS_REMOVE_LINE: 'Zeile entfernen',
  COLORS_MODIFIED: '{{name}} (geändert)',
  COLORS_INVALID_VALUE: 'Gib eine Zahl ein.',
  COLORS_INVALID_GRADIENT:
    'Ein Farbverlauf ist eine Liste von Stufen, jede [Wert, [Rot, Grün, Blau, Deckkraft]] mit Kanälen von 0 bis 255.',
  COLORS_SAVED: 'Gespeichert',
  COLORS_SAVE_ERROR: 'Die Farben konnten nicht gespeichert werden. Bitte versuche es erneut.',
  COLORS_LOAD_DEFAULT_ERROR:
    'Die Standardfarben konnten nicht wiederhergestellt werden. Bitte versuche es erneut.',
} satisfies Record<keyof typeof english, string>;
