import { format, store } from '@kovraCore';

export function utcDateAndTime(ts: number, withYear = false): string {
  const year = withYear ? 'numeric' : undefined;
  const date = new Date(ts).toLocaleDateString(store.get('usedLang'), {
    calendar: 'gregory',
    day: 'numeric',
    month: 'short',
    year,
    timeZone: 'UTC',
  });
  return `${date} ${format.hourMinuteUTC(ts)}`;
}

export function describeStation({ name, stationId }: { name?: string; stationId?: string }): string {
  return name && stationId && name !== stationId ? `${name} (${stationId})` : stationId || name || '';
}

export function formatFlightTime(ms: number): string {
  const seconds = Math.round(ms / 1000);
  const minutes = Math.floor(seconds / 60);
  if (!minutes) return `${seconds}s`;
  return `${minutes < 60 ? '' : `${Math.floor(minutes / 60)}h `}${minutes % 60}m ${seconds % 60}s`;
}
