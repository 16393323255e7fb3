/**
 * Presents the watch face in Icelandic; the noun is inflected in the subtitle.
 */
export default {
  WATCHFACES_TITLE: 'Kovra-úrskífa',
  WATCHFACES_SUBTITLE: 'Bættu Kovra-úrskífunni í Apple Watch og hafðu spána á úlnliðnum.',
  WATCHFACES_ADDBUTTON: 'Bæta við Apple Watch-úrskífu',
};
