import type english from './en';

export default {
  STARTUP_OBSOLETE_APP:
    'Diese Version der Kovra-App ist <b>veraltet</b> und funktioniert bald nicht mehr. Bitte <b>aktualisiere deine Kovra-App</b> auf die neueste Version.',
} satisfies Record<keyof typeof english, string>;
