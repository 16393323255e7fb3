import type { UserAlert } from '../../alerts/userAlerts';
import { isOnEarth, isTextOrNothing, isValidNumber } from '../../utils';
import type { Unchecked } from '../DeviceStore';

/** What the list of alerts can show of a stored one. Its conditions are for the editor to check. */
export function readUserAlert(stored: Unchecked<UserAlert>): UserAlert | undefined {
  const { locationName, description, priority } = stored;
  if (!isOnEarth(stored) || ![locationName, description].every(isTextOrNothing)) return undefined;
  return {
    ...stored,
    lat: Number(stored.lat),
    lon: Number(stored.lon),
    priority: isValidNumber(priority) ? priority : undefined,
  } as UserAlert;
}
