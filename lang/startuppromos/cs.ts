/**
 * Czech update warning; the bold tags need rendering as HTML.
 */
export default {
  STARTUP_OBSOLETE_APP: 'Tato verze aplikace Kovra je <b>zastaralá</b> a brzy přestane fungovat. <b>Aktualizujte si aplikaci Kovra</b> na nejnovější verzi.',
};
