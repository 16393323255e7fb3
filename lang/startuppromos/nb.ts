/**
 * Norwegian Bokmål update warning, carrying HTML bold in its text.
 */
export default {
  STARTUP_OBSOLETE_APP: 'Denne versjonen av Kovra-appen er <b>utdatert</b> og slutter snart å virke. <b>Oppdater Kovra-appen</b> til nyeste versjon.',
};
