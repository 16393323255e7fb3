/**
 * Albanian update warning, politely worded, with two HTML bold spans.
 */
export default {
  STARTUP_OBSOLETE_APP: 'Ky version i aplikacionit Kovra është <b>i vjetruar</b> dhe së shpejti nuk do të funksionojë më. Ju lutemi <b>përditësoni aplikacionin Kovra</b> në versionin më të fundit.',
};
