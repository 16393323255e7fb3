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
      const [, sign, hours, minutes] = /([+-])(\d+):(\d+)/.exec(format.format(ts)) ?? [];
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
  { TZname, TZoffset = 0 }: TimeZone,
  answeredAt = Date.now(),
): (ts: number) => number {
  const readOffset = TZname ? createReader(TZname) : undefined;
  // A device that is wrong about that moment has outdated rules.
  return readOffset?.(answeredAt) === TZoffset ? readOffset : () => TZoffset;
}
