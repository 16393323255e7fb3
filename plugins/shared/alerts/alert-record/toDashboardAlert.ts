import { rootScope } from '@kovraCore';
import type { AlertRecord } from './AlertRecord';

/** A forecast alert as the content of a dashboard's item: without its id, which the service gives. */
export const toDashboardAlert = (alert: Omit<AlertRecord, 'id'>) => ({
  type: 'alert' as const,
  lat: alert.lat,
  lon: alert.lon,
  locationName: alert.locationName,
  priority: alert.priority ?? 0,
  hasCustomDescription: alert.hasCustomDescription ?? false,
  conditions: alert.conditions,
  userInterest: alert.userInterest ?? 'other',
  model: alert.model,
  suspended: alert.suspended,
  clientVersion: rootScope.version,
  title: alert.locationName ?? '',
  description: alert.description,
});
