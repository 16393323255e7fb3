/**
 * Warns in Swedish that this app version is obsolete; <b> marks the key words.
 */
export default {
  STARTUP_OBSOLETE_APP: 'Den här versionen av Kovra-appen är <b>föråldrad</b> och slutar snart att fungera. <b>Uppdatera din Kovra-app</b> till den senaste versionen.',
};
