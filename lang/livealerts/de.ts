/*
 * Supplies the German wording for live alerts: what they watch for, how to switch them on and why
 * they may not be working. The English table serves purely as a type here, which ties the keys of
 * the two languages together without importing any English text at run time.
 */
import type english from './en';

/**
 * Permission texts exist per platform because the remedy differs: the iOS location text names the
 * path "Standort > Immer", which users have to find in their settings, while the Android one asks
 * for background access. Keep each button's wording close to the message it resolves, such as
 * "Standortzugriff erlauben" for location.
 */
export default {
  LIVE_ALERTS: 'Live-Alarme',
  LIVE_ALERTS_MY_LOCATION_HEADING: 'Live-Alarme für meinen Standort',
  LIVE_ALERTS_HOW_IT_WORKS_BUTTON: 'So funktioniert es',
  LIVE_ALERTS_HOW_IT_WORKS_TEXT:
    'Kovra achtet auf Gewitter, Starkregen, tropische Wirbelstürme und Warnungen der örtlichen Behörden in der Nähe deines Geräts. Erlaube in der Kovra-App den Zugriff auf den Standort und Benachrichtigungen, um Alarme zu erhalten, wo es Daten gibt.',
  LIVE_ALERTS_SERVICE_STORMS: 'Gewitter',
  LIVE_ALERTS_SERVICE_HEAVY_RAIN: 'Starkregen',
  LIVE_ALERTS_SERVICE_TC: 'Tropische Wirbelstürme',
  LIVE_ALERTS_SERVICE_CAP: 'CAP',
  LIVE_ALERTS_DOWNLOAD_APP: 'Hier die App herunterladen',
  LIVE_ALERTS_ERROR_NOT_DETERMINED_LOCATION:
    'Erlaube den Zugriff auf den Standort, um Live-Alarme für deine Umgebung zu erhalten.',
  LIVE_ALERTS_ERROR_NOT_DETERMINED_NOTIFICATIONS: 'Erlaube Benachrichtigungen, um Live-Alarme zu erhalten',
  LIVE_ALERTS_ERROR_PLATFORM: 'Live-Alarme gibt es nur in der Kovra-App für Mobilgeräte',
  LIVE_ALERTS_ANDROID_ERROR_PERMISSION_LOCATION: 'Der Standortzugriff im Hintergrund muss erlaubt sein.',
  LIVE_ALERTS_ANDROID_ERROR_PERMISSION_NOTIFICATIONS: 'Benachrichtigungen müssen erlaubt sein.',
  LIVE_ALERTS_IOS_ERROR_PERMISSION_LOCATION:
    'Um Alarme für deine Umgebung zu erhalten, erlaube in den Einstellungen Standort > Immer.',
  LIVE_ALERTS_IOS_ERROR_PERMISSION_NOTIFICATIONS:
    'Um Alarme zu erhalten, erlaube Mitteilungen in den Systemeinstellungen.',
  LIVE_ALERTS_BUTTON_OPEN_NOTIFICATION_DIALOG: 'Benachrichtigungen erlauben',
  LIVE_ALERTS_BUTTON_OPEN_LOCATION_DIALOG: 'Standortzugriff erlauben',
  LIVE_ALERTS_BUTTON_OPEN_SETTINGS: 'App-Einstellungen öffnen',
  LIVE_ALERTS_ERROR_BATTERY_PERMISSION:
    'Um Alarme für deine Umgebung zu erhalten, erlaube in den Einstellungen die uneingeschränkte Akkunutzung.',
} satisfies Record<keyof typeof english, string>;
