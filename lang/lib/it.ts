/**
 * Italian prompt, informal; the download line is double-quoted for its apostrophe.
 */
export default {
  DO_YOU_LIKE_THIS_MAP: 'Ti piace questa mappa?',
  GO_TO_THE_ORIGINAL_WEBSITE: 'Vai al sito originale:',
  DOWNLOAD_APP: "Oppure scarica l'app ufficiale:",
  CLOSE: 'chiudi',
};
