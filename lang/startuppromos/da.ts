/**
 * Danish warning that this app version will soon stop working.
 */
export default {
  STARTUP_OBSOLETE_APP: 'Denne version af Kovra-appen er <b>forældet</b> og holder snart op med at virke. <b>Opdater din Kovra-app</b> til den nyeste version.',
};
