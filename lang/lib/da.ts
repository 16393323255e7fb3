/**
 * Danish prompt; the two colon-ended lines introduce the site and the app.
 */
export default {
  DO_YOU_LIKE_THIS_MAP: 'Kan du lide dette kort?',
  GO_TO_THE_ORIGINAL_WEBSITE: 'Gå til den oprindelige hjemmeside:',
  DOWNLOAD_APP: 'Eller hent den officielle mobilapp:',
  CLOSE: 'luk',
};
