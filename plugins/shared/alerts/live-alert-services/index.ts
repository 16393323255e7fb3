export { enabledServicesText, liveAlertServices } from './liveAlertServices';
export { liveAlertsSupported, onHostResume } from './liveAlertsSupported';
