/**
 * Presents the watch face in Albanian, with a formal imperative in the subtitle.
 */
export default {
  WATCHFACES_TITLE: 'Fusha e orës Kovra',
  WATCHFACES_SUBTITLE: 'Shtoni fushën e orës Kovra në Apple Watch dhe mbajeni parashikimin në kyçin e dorës.',
  WATCHFACES_ADDBUTTON: 'Shto fushën në Apple Watch',
};
