import { errors, trans } from '@kovraCore';

/** For screens that have loaded the texts of alerts. */
export function describeAlertError(error: unknown): string {
  const status = errors.getHttpErrStatus(error);
  return status === 401 || status === 403 ? trans.t.ALERT_ERROR_403 : trans.t.ALERT_ERROR_ANY;
}
