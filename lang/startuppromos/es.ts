/**
 * Spanish update warning, informal in tone, with HTML bold tags.
 */
export default {
  STARTUP_OBSOLETE_APP: 'Esta versión de la app de Kovra está <b>obsoleta</b> y pronto dejará de funcionar. <b>Actualiza tu app de Kovra</b> a la última versión.',
};
