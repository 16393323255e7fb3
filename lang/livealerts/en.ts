/**
 * Holds the English live-alert texts and fixes the key set that the German table is checked
 * against, so a key added here needs a German counterpart before type checking passes. The
 * messages follow the steps to a working alert: permission not yet decided, permission lacking on
 * Android or iOS, and battery use restricted. Nothing in these strings is a placeholder, so each
 * can be shown as it stands. "CAP" is spelled the same in both languages.
 */
export default {
  LIVE_ALERTS: 'Live alerts',
  LIVE_ALERTS_MY_LOCATION_HEADING: 'Live alerts for my location',
  LIVE_ALERTS_HOW_IT_WORKS_BUTTON: 'How it works',
  LIVE_ALERTS_HOW_IT_WORKS_TEXT:
    'Kovra checks storms, heavy rain, tropical cyclones, and local-authority alerts near your device location. Enable location access and notifications in the Kovra app to receive alerts where data is available.',
  LIVE_ALERTS_SERVICE_STORMS: 'Storms',
  LIVE_ALERTS_SERVICE_HEAVY_RAIN: 'Heavy rain',
  LIVE_ALERTS_SERVICE_TC: 'Tropical cyclones',
  LIVE_ALERTS_SERVICE_CAP: 'CAP',
  LIVE_ALERTS_DOWNLOAD_APP: 'Download the app here',
  LIVE_ALERTS_ERROR_NOT_DETERMINED_LOCATION:
    'Enable location access to receive live alerts for your current area.',
  LIVE_ALERTS_ERROR_NOT_DETERMINED_NOTIFICATIONS: 'Enable notifications to get live alerts',
  LIVE_ALERTS_ERROR_PLATFORM: 'Live alerts are supported only on native Kovra app',
  LIVE_ALERTS_ANDROID_ERROR_PERMISSION_LOCATION: 'Background location permission is required.',
  LIVE_ALERTS_ANDROID_ERROR_PERMISSION_NOTIFICATIONS: 'Notification permission is required.',
  LIVE_ALERTS_IOS_ERROR_PERMISSION_LOCATION:
    'To get alerts for your area, allow Location > Always in settings.',
  LIVE_ALERTS_IOS_ERROR_PERMISSION_NOTIFICATIONS:
    'To get alerts, allow notifications in your system settings.',
  LIVE_ALERTS_BUTTON_OPEN_NOTIFICATION_DIALOG: 'Enable notifications',
  LIVE_ALERTS_BUTTON_OPEN_LOCATION_DIALOG: 'Enable location access',
  LIVE_ALERTS_BUTTON_OPEN_SETTINGS: 'Open application settings',
  LIVE_ALERTS_ERROR_BATTERY_PERMISSION:
    'To get alerts for your area, allow unrestricted battery usage in settings.',
};
