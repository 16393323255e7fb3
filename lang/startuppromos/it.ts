/**
 * Italian update warning, double-quoted because of its straight apostrophes inside.
 */
export default {
  STARTUP_OBSOLETE_APP: "Questa versione dell'app Kovra è <b>obsoleta</b> e presto smetterà di funzionare. <b>Aggiorna l'app Kovra</b> all'ultima versione.",
};
