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
};
