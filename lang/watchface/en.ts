/**
 * Defines the English watch face texts, whose keys TextGroups turns into types.
 */
export default {
  WATCHFACES_TITLE: 'Kovra Watch Face',
  WATCHFACES_SUBTITLE: 'Add the Kovra watch face to your Apple Watch and have the forecast on your wrist.',
  WATCHFACES_ADDBUTTON: 'Add Apple Watch Face',
};
