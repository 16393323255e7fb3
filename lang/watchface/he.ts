/**
 * Presents the watch face in Hebrew, mixing right-to-left text with Latin names.
 */
export default {
  WATCHFACES_TITLE: 'עיצוב השעון של Kovra',
  WATCHFACES_SUBTITLE: 'הוסף את עיצוב השעון של Kovra ל-Apple Watch, והתחזית תהיה על פרק היד.',
  WATCHFACES_ADDBUTTON: 'הוסף עיצוב ל-Apple Watch',
};
