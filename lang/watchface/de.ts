import type english from './en';

export default {
  WATCHFACES_TITLE: 'Kovra-Zifferblatt',
  WATCHFACES_SUBTITLE:
    'Füge deiner Apple Watch das Kovra-Zifferblatt hinzu und hab die Vorhersage am Handgelenk.',
  WATCHFACES_ADDBUTTON: 'Apple-Watch-Zifferblatt hinzufügen',
} satisfies Record<keyof typeof english, string>;
