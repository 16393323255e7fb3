/**
 * French update warning; its typographic apostrophe is fine in single quotes.
 */
export default {
  STARTUP_OBSOLETE_APP: 'Cette version de l’appli Kovra est <b>obsolète</b> et cessera bientôt de fonctionner. Veuillez <b>mettre à jour votre appli Kovra</b>.',
};
