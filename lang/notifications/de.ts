/*
 * Provides the German texts for notification settings: adding alerts, phone and e-mail delivery,
 * verifying an address, and choosing time and frequency. Keys come from the English table through
 * a type-only import, so they are compared while compiling and cost nothing at run time. Some
 * strings are whole sentences and others are fragments that are completed by a neighbouring entry.
 */
import type english from './en';

/**
 * The frequency label ends in "alle" so that a period completes it: NOTIF_DAY gives "alle 24
 * Stunden", and NOTIF_DAYS with a count of 3 gives "alle 3 Tage". Change these three together, or
 * the grammar breaks. NOTIF_ALERT_TITLE writes its placeholders in single braces, the others in
 * double braces; keep each as spelled. The strong tags in the verification texts need HTML
 * rendering.
 */
export default {
  NOTIF_ALERT_HOW_TO_ADD_HEADING: 'So fügst du einen Alarm hinzu:',
  NOTIF_ALERT_HOW_TO_ADD_STEP_1:
    'Klicke irgendwo auf die Karte oder öffne die ausführliche Vorhersage eines Ortes',
  NOTIF_ALERT_HOW_TO_ADD_STEP_2: 'Klicke rechts neben dem Suchfeld auf das Symbol „{{item}}“',
  NOTIF_ALERT_TITLE: '{title} - aktiv am {date}',
  NOTIF_ALERT_MIGRATED: 'Alarm erfolgreich übernommen',
  NOTIF_UNAUTHENTICATED_MSG: 'Du musst angemeldet sein.',
  NOTIF_LOAD_MORE: 'Mehr laden',
  NOTIF_CLOSE: 'Schließen',
  NOTIF_LOAD_FAILED: 'Vom Server konnten keine Daten geladen werden.',
  NOTIF_PREF: 'Benachrichtigungseinstellungen',
  NOTIF_MOBILE_NOTIFICATIONS: 'Benachrichtigungen aufs Telefon senden',
  NOTIF_MOBILE_NOTIFICATIONS_INFO:
    'Verwalte diese Option in der Kovra-App, um Benachrichtigungen auf deinem Telefon zu erhalten.',
  NOTIF_MOBILE_HUAWEI_INFO:
    'Aus technischen Gründen können derzeit keine Benachrichtigungen an Huawei-Geräte gesendet werden. Wir arbeiten an einer Lösung. Danke für dein Verständnis und deine Geduld.',
  NOTIF_EMAIL_NOTIFICATIONS: 'Benachrichtigungen per E-Mail senden',
  NOTIF_EMAIL_SAVED: 'Die E-Mail-Adresse wurde gespeichert.',
  NOTIF_SAVE_EMAIL: 'E-Mail-Adresse des Profils speichern',
  NOTIF_VERIFIED_EMAIL: 'Deine E-Mail-Adresse ist <strong>bestätigt.</strong>',
  NOTIF_NOT_VERIFIED_EMAIL:
    'Deine E-Mail-Adresse ist <strong>nicht bestätigt</strong>. Solange du sie nicht bestätigst, können wir dir keine E-Mails senden.',
  NOTIF_CHANGE_EMAIL_ERROR: 'Beim Ändern der E-Mail-Adresse ist ein Fehler aufgetreten',
  NOTIF_EMAIL_ERROR: 'Beim Senden der Bestätigungs-E-Mail ist ein Fehler aufgetreten',
  NOTIF_VERIFICATION_SENT: 'Die Bestätigungs-E-Mail wurde gesendet. Sieh in dein Postfach.',
  NOTIF_CHANGE_EMAIL: 'E-Mail-Adresse ändern',
  NOTIF_VERIFY_EMAIL: 'E-Mail-Adresse bestätigen',
  NOTIF_DAILY_MOBILE_NOTIFICATIONS: 'Täglich eine Benachrichtigung aufs Telefon senden',
  NOTIF_DAILY_MOBILE_NOTIFICATIONS_INFO:
    'Du erhältst jeden Tag eine Benachrichtigung mit der Vorhersage für deinen aktuellen Standort.',
  NOTIF_ADD_ALERT: 'Neuen Alarm für diesen Ort hinzufügen',
  NOTIF_NOTIFICATION_TIME: 'Um wie viel Uhr sollen wir dich benachrichtigen',
  NOTIF_NOTIFICATION_TIMEZONE: 'Welche Zeitzone sollen wir für Benachrichtigungen verwenden',
  NOTIF_NOTIFICATION_FREQUENCY: 'Wir sollen dich benachrichtigen: alle',
  NOTIF_DAY: '24 Stunden',
  NOTIF_DAYS: '{{count}} Tage',
} satisfies Record<keyof typeof english, string>;
