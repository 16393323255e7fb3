/** As the servers describe it. */
export interface TimeZone {
  /** Such as `Europe/Zurich`. */
  TZname?: string;
  /** Hours from UTC, at the moment of the answer. */
  TZoffset?: number;
}

/** Hours from UTC by the device's own rules; nothing for a zone that it does not know. */
function createReader(timeZone: string): ((ts: number) => number) | undefined {
  try {
    const format = new Intl.DateTimeFormat('en', { timeZone, timeZoneName: 'longOffset' });
    return (ts) => {
      // Servers may name a time that no calendar has.
      const text = Number.isNaN(new Date(ts).getTime()) ? '' : format.format(ts);
      const [, sign, hours, minutes] = /([+-])(\d+):(\d+)/.exec(text) ?? [];
      return (Number(hours ?? 0) + Number(minutes ?? 0) / 60) * (sign === '-' ? -1 : 1);
    };
  } catch {
    return undefined;
  }
}

/** Hours by which the zone's clocks are moved between two times, as far as the device knows. */
export function findClockChange({ TZname }: TimeZone, from: number, to: number): number {
  const readOffset = TZname ? createReader(TZname) : undefined;
  return readOffset ? readOffset(to) - readOffset(from) : 0;
}

/**
 * Tells the hours from UTC to the zone's clocks at any time: they may change before a forecast ends. `answeredAt` is
 * when the server has described the zone.
 */
export function createOffsetReader(
  { TZname, TZoffset }: TimeZone,
  answeredAt = Date.now(),
): (ts: number) => number {
  const readOffset = TZname ? createReader(TZname) : undefined;
  // A device that is wrong about that moment has outdated rules.
  const isFitting = TZoffset === undefined || readOffset?.(answeredAt) === TZoffset;
  return isFitting && readOffset ? readOffset : () => TZoffset ?? 0;
}

/** Tells the same by the hours that the server names for the columns of a table. */
export function createTableOffsetReader(
  { TZname, TZoffset = 0 }: TimeZone,
  { ts, hour }: { ts: readonly number[]; hour: readonly (number | null)[] },
): (ts: number) => number {
  const readOffset = TZname ? createReader(TZname) : undefined;
  return (time) => {
    const next = ts.findIndex((start) => start > time);
    const column = next < 0 ? ts.length - 1 : Math.max(next - 1, 0);
    const told = hour[column];
    if (told == null) return TZoffset;
    const readHour = (offset: number) => new Date(ts[column]! + offset * 3_600_000).getUTCHours();
    // A device that is wrong about that hour has outdated rules.
    if (readOffset && readHour(readOffset(ts[column]!)) === told) return readOffset(time);
    return TZoffset + ((told - readHour(TZoffset) + 36) % 24) - 12;
  };
}
