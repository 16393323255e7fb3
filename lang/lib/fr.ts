/**
 * French prompt; no-break spaces keep "?" and ":" on their word's line.
 */
export default {
  DO_YOU_LIKE_THIS_MAP: 'Cette carte vous plaît\u00A0?',
  GO_TO_THE_ORIGINAL_WEBSITE: 'Rendez-vous sur le site d’origine\u00A0:',
  DOWNLOAD_APP: 'Ou téléchargez l’appli mobile officielle\u00A0:',
  CLOSE: 'fermer',
};
