export { getHttpErrStatus, HttpError, logError } from './network/errors';
export * from './utils/directions';
export * from './utils/interpolation';
export * from './utils/page';
export * from './utils/positions';
export * from './utils/texts';
export * from './utils/timing';
export * from './utils/urls';
export * from './utils/values';
