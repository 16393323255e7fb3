export type * from './AlertRecord';
export { toDashboardAlert } from './toDashboardAlert';
export { describeAlertError } from './describeAlertError';
