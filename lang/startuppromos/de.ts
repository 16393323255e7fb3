/**
 * German update warning, using formal address and HTML bold tags.
 */
export default {
  STARTUP_OBSOLETE_APP: 'Diese Version der Kovra-App ist <b>veraltet</b> und funktioniert bald nicht mehr. Bitte <b>aktualisieren Sie Ihre Kovra-App</b> auf die neueste Version.',
};
