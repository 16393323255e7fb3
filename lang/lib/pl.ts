/**
 * Polish prompt, informal, with the pronoun "Ci" capitalised as a courtesy.
 */
export default {
  DO_YOU_LIKE_THIS_MAP: 'Podoba Ci się ta mapa?',
  GO_TO_THE_ORIGINAL_WEBSITE: 'Przejdź do oryginalnej strony:',
  DOWNLOAD_APP: 'Albo pobierz oficjalną aplikację mobilną:',
  CLOSE: 'zamknij',
};
