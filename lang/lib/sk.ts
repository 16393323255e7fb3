/**
 * Slovak prompt in the polite plural, pointing to site and app.
 */
export default {
  DO_YOU_LIKE_THIS_MAP: 'Páči sa vám táto mapa?',
  GO_TO_THE_ORIGINAL_WEBSITE: 'Prejdite na pôvodnú webstránku:',
  DOWNLOAD_APP: 'Alebo si stiahnite oficiálnu mobilnú aplikáciu:',
  CLOSE: 'zavrieť',
};
