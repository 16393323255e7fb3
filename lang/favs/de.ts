/*
 * German texts for favourites: filters, pinning, renaming, alerts and the errors that go with
 * them.
 */
import type english from './en';

/**
 * satisfies ties the keys to the English table. Two texts hold markup, and {{icon}} sits between
 * German quotation marks, which are no part of the mark. The minimum of 3 characters for a name is
 * only told here, so it must agree with the check made elsewhere.
 */
export default {
  FAVS_ALERT_DELETED: 'Der Alarm wurde gelöscht.',
  FAVS_ALERT_SAVED:
    '<p>Dein Alarm wurde gespeichert</p><p>Kovra schickt dir einige Tage im Voraus eine Benachrichtigung oder eine E-Mail, wenn deine Bedingungen erfüllt sind.</p>',
  FAVS_FILTER_AIRPORTS: 'Flughäfen',
  FAVS_FILTER_ALL: 'Alle',
  FAVS_FILTER_PLACES: 'Orte',
  FAVS_FILTER_ROUTES: 'Routen',
  FAVS_FILTER_STATIONS: 'Stationen',
  FAVS_FILTER_WEBCAMS: 'Webcams',
  FAVS_HOW_TO_ADD:
    '<b>So fügst du einen Favoriten hinzu:</b><br />1) Klicke irgendwo auf die Karte oder öffne die ausführliche Vorhersage eines Ortes<br />2) Klicke rechts neben dem Suchfeld auf das Symbol „{{icon}}“',
  FAVS_LOADING_ERROR: 'Dein Favorit konnte nicht geladen werden. Versuche es später erneut.',
  FAVS_NOT_IN_SYNC2: 'Nicht gespeichert',
  FAVS_PIN: 'Favorit anheften',
  FAVS_PIN_TOP: 'Oben anheften',
  FAVS_RENAME: 'Umbenennen',
  FAVS_RENAME_ERROR: 'Unsere Server scheinen gerade nicht erreichbar zu sein. Versuche es später erneut.',
  FAVS_RENAME_GENERAL_ERROR: 'Es ist ein unerwarteter Fehler aufgetreten. Versuche es später erneut.',
  FAVS_RENAME_SHORT: 'Der Name muss mindestens 3 Zeichen lang sein',
  FAVS_SAVE_TO_CLOUD: 'In der Cloud speichern',
  FAVS_UNPIN_TOP: 'Oben lösen',
  SEARCH_FAVOURITE: 'Favoriten durchsuchen',
} satisfies Record<keyof typeof english, string>;
