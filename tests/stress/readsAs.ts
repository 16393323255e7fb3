/**
 * Checks a displayed time against a timestamp: the clock must match in Zurich time, then either
 * the date or the told distance from now.
 */
const minuteMs = 60_000;
const zone = 'Europe/Zurich';

/** Whether such a text as "15:05 - 1h 32m ago" or "07/20/2026, 15:05 LT" tells a time, to the minute. */
export function readsAs(label: string, ts: number, now: number): boolean {
  const minute = Math.floor(ts / minuteMs) * minuteMs;
  const fields = { timeZone: zone, hour: 'numeric', minute: '2-digit', hourCycle: 'h23' } as const;
  const [clock, distance] = label.replace(/^.*, | LT$/g, '').split(' - ');
  if (clock !== new Date(minute).toLocaleTimeString('en', fields).replace(/^0(?=\d:)/, '')) return false;
  if (distance === undefined) {
    const day = { timeZone: zone, day: '2-digit', month: '2-digit', year: 'numeric' } as const;
    return label.startsWith(`${new Date(minute).toLocaleDateString('en-US', day)}, `);
  }
  const [, hours = 0, minutes] = /(?:(\d+)h )?(\d+)m/.exec(distance) ?? [];
  // "1h 32m ago" gives +92 minutes, matching the sign of now - ts; without minutes the result is
  // NaN, which fails the comparison.
  const toldMs = (60 * Number(hours) + Number(minutes)) * minuteMs * (distance.endsWith('ago') ? 1 : -1);
  return Math.abs(now - ts - toldMs) <= minuteMs;
}
