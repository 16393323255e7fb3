/**
 * Slovak update warning; its tags must reach the page unescaped.
 */
export default {
  STARTUP_OBSOLETE_APP: 'Táto verzia aplikácie Kovra je <b>zastaraná</b> a čoskoro prestane fungovať. <b>Aktualizujte si aplikáciu Kovra</b> na najnovšiu verziu.',
};
