import { user, userAlerts } from '@kovraCore';

/** How many of the user's active alerts have times at which they go off. */
export async function countTriggeredAlerts(): Promise<number> {
  if (!user.isLoggedIn()) return 0;
  const active = (await userAlerts.getAlerts()).filter((alert) => !('suspended' in alert && alert.suspended));
  const timestamps = await Promise.all(
    active.map(({ id }) => userAlerts.getAlertTimestamps<{ timestamps?: unknown[] } | unknown[] | null>(id)),
  );
  return timestamps.filter((times) => (Array.isArray(times) ? times : times?.timestamps)?.length).length;
}
