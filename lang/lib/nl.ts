/**
 * Dutch prompt using the formal "u"; keep new wording equally formal.
 */
export default {
  DO_YOU_LIKE_THIS_MAP: 'Bevalt deze kaart u?',
  GO_TO_THE_ORIGINAL_WEBSITE: 'Ga naar de oorspronkelijke website:',
  DOWNLOAD_APP: 'Of download de officiële mobiele app:',
  CLOSE: 'sluiten',
};
