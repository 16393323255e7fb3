/**
 * Polish update warning, phrased as a request with bold emphasis.
 */
export default {
  STARTUP_OBSOLETE_APP: 'Ta wersja aplikacji Kovra jest <b>przestarzała</b> i wkrótce przestanie działać. Prosimy o <b>zaktualizowanie aplikacji Kovra</b> do najnowszej wersji.',
};
