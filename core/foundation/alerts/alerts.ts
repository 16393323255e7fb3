export type AlertType = 'forecast' | 'live';

/** Alerts of old have no type: they are forecast alerts. */
interface TypedAlert {
  type?: AlertType;
}

export function isForecastAlert(alert: TypedAlert): boolean {
  return alert.type === 'forecast';
}

export function isLiveAlert(alert: TypedAlert): boolean {
  return alert.type === 'live';
}

export function normalizeAlertType<Alert extends TypedAlert>(alert: Alert): Alert & { type: AlertType } {
  return alert.type ? (alert as Alert & { type: AlertType }) : { ...alert, type: 'forecast' };
}
