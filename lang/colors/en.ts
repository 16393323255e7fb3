/**
 * English texts for editing an overlay's colours, and the reference for the keys of the
 * translations. COLORS_MODIFIED takes a name in place of {{name}}. COLORS_INVALID_GRADIENT
 * describes the accepted form, a value followed by four channels, and must agree with what the
 * import takes.
 */
export default {
  COLORS_SELECT_OVERLAY: 'Select overlay:',
  COLORS_ADD_LINE: 'Add new line',
  COLORS_IMPORT_EXPORT: 'Import / Export color',
  COLORS_LOAD_DEFAULT: 'Load default color',
  COLORS_SAVE: 'Save created color',
  COLORS_DEV_INFO:
    'You can export/import created gradient here, as long as it has the right format. Just copy/paste the content of the textarea below:',
  COLORS_IMPORT_GRADIENT: 'Import gradient',
  COLORS_CHANGE_VALUE: 'Change value',
  COLORS_CHANGE_COLOR: 'change color',
  COLORS_CLOSE_PICKER: 'Close color picker',
  COLORS_REMOVE_LINE: 'Remove line',
  COLORS_MODIFIED: '{{name}} (modified)',
  COLORS_INVALID_VALUE: 'Enter a number.',
  COLORS_INVALID_GRADIENT:
    'A gradient is a list of stops, each [value, [red, green, blue, opacity]] with channels from 0 to 255.',
  COLORS_SAVED: 'Saved',
  COLORS_SAVE_ERROR: "Couldn't save the colors. Please try again.",
  COLORS_LOAD_DEFAULT_ERROR: "Couldn't bring back the default colors. Please try again.",
};
