import type english from './en';

export default {
  DO_YOU_LIKE_THIS_MAP: 'Gefällt dir diese Karte?',
  GO_TO_THE_ORIGINAL_WEBSITE: 'Zur Originalwebsite:',
  DOWNLOAD_APP: 'Oder lade die offizielle App herunter:',
  CLOSE: 'schließen',
} satisfies Record<keyof typeof english, string>;
