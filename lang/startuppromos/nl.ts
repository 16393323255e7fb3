/**
 * Dutch update warning; the bold spans the whole separable verb.
 */
export default {
  STARTUP_OBSOLETE_APP: 'Deze versie van de Kovra-app is <b>verouderd</b> en werkt binnenkort niet meer. <b>Werk uw Kovra-app bij</b> naar de nieuwste versie.',
};
