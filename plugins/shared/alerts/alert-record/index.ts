export type * from './AlertRecord';
export { toDashboardAlert } from './toDashboardAlert';
