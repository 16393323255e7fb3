/**
 * Swedish prompt using "du"; colons introduce the site and the app.
 */
export default {
  DO_YOU_LIKE_THIS_MAP: 'Gillar du den här kartan?',
  GO_TO_THE_ORIGINAL_WEBSITE: 'Gå till den ursprungliga webbplatsen:',
  DOWNLOAD_APP: 'Eller ladda ner den officiella mobilappen:',
  CLOSE: 'stäng',
};
