/*
 * Gives the German wording for storm names, status lines and data credits of the hurricane texts.
 * The English table is imported for its type alone, so nothing of it is loaded at run time; it
 * supplies the set of keys that the German object has to match.
 */
import type english from './en';

/**
 * A missing or extra key fails type checking. The _CAT phrases end in "Kategorie" so that a number
 * can follow, as in "Hurrikan der Kategorie 3".
 */
export default {
  YESTERDAY: 'Gestern',
  HURR_PREDICTED_RADIUS: 'Vorhersageradius',
  HURR_TROPICAL_DEPRESSION: 'Tropisches Tief',
  HURR_TROPICAL_STORM: 'Tropischer Sturm',
  HURR_CYCLONE: 'Zyklon',
  HURR_HURRICANE: 'Hurrikan',
  HURR_TYPHOON: 'Taifun',
  HURR_CYCLONE_CAT: 'Zyklon der Kategorie',
  HURR_HURRICANE_CAT: 'Hurrikan der Kategorie',
  HURR_TYPHOON_CAT: 'Taifun der Kategorie',
  HURR_NO_STORMS: 'Zurzeit wütet kein uns bekannter Tropensturm, und es ist auch keiner vorhergesagt.',
  HURR_FETCH_ERROR:
    'Von unserem Server konnten keine Daten abgerufen werden. Wir bitten um Entschuldigung. Bitte versuche es später erneut.',
  HURR_NO_FORECAST: 'Keine Vorhersage verfügbar',
  HURR_LAST_UPDATE: 'Letzte Aktualisierung',
  HURR_NEAREST: 'deinem Standort am nächsten',
  HURR_UNNAMED: 'Unbenannter Sturm',
  HURR_SSHWS_CAT_TOOLTIP: 'SSHWS-Kategorie {{category}}',
  HURR_MODEL_CREDIT:
    '© 2024-6 Google LLC, mit deren Modellen des maschinellen Lernens diese experimentellen Daten erstellt wurden. Sie stehen unter diesen Lizenzbedingungen: <a href="{{link}}">{{link}}</a>. Sie dienen nur der experimentellen Modellierung und sind für den Einsatz in der Praxis weder geprüft noch zugelassen.',
  HURR_SSHWS_INFO:
    'Intensität eingestuft nach der <a href="{{link}}" target="_blank">Saffir-Simpson-Hurrikan-Windskala (SSHWS)</a>',
} satisfies Record<keyof typeof english, string>;
