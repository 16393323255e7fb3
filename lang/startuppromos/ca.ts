/**
 * Catalan update warning, double-quoted because its text contains straight apostrophes.
 */
export default {
  STARTUP_OBSOLETE_APP: "Aquesta versió de l'aplicació Kovra és <b>obsoleta</b> i aviat deixarà de funcionar. <b>Actualitza l'aplicació Kovra</b> a l'última versió.",
};
