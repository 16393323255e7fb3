/**
 * Icelandic update warning, with bold on "obsolete" and the action.
 */
export default {
  STARTUP_OBSOLETE_APP: 'Þessi útgáfa Kovra-appsins er <b>úrelt</b> og hættir bráðum að virka. <b>Uppfærðu Kovra-appið</b> í nýjustu útgáfu.',
};
