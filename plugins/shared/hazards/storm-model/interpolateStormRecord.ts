import type { StormRecord, StormTrackPoint } from '@kovraCore';
import { radians, stormPointLatLng, toDirection, type Direction } from './geoLon';
import { stormTypeOfSpeed } from './stormScale';

function blendPoints(before: StormTrackPoint, after: StormTrackPoint, ts: number): StormTrackPoint {
  const share = (ts - before.ts) / (after.ts - before.ts);
  const blend = (from: number, to: number) => from + (to - from) * share;
  const blendKnown = (from: number | null, to: number | null) =>
    from === null || to === null ? null : blend(from, to);
  const goal = toDirection(stormPointLatLng(after));
  const [x, y, z] = toDirection(stormPointLatLng(before)).map((value, axis) =>
    blend(value, goal[axis]!),
  ) as Direction;
  const speed = blendKnown(before.speed, after.speed);
  const isObserved = before.radius === null && after.radius === null;
  return {
    lat: Math.atan2(z, Math.hypot(x, y)) / radians,
    lon: Math.atan2(y, x) / radians,
    pressure: blendKnown(before.pressure, after.pressure),
    radius: isObserved ? null : blend(before.radius ?? 0, after.radius ?? 0),
    speed,
    ts,
    // Where one of the two has no speed, the storm is still what the other one says.
    type: stormTypeOfSpeed(speed ?? before.speed ?? after.speed),
  };
}

/** The storm at a time, by the model or else by its first one. Beyond the ends of its track it stays on them. */
export function interpolateStormRecord(
  { forecast, history }: StormRecord,
  modelId: string | null = null,
  ts = Date.now(),
): StormTrackPoint {
  const predicted = (modelId === null ? undefined : forecast[modelId]) ?? Object.values(forecast)[0] ?? [];
  const points = [...predicted, ...history];
  const oldest = points.at(-1);
  if (!oldest) throw new Error('Hurricane has no forecast or history! Cannot interpolate');
  if (oldest.ts >= ts) return oldest;
  const next = points.findLastIndex((point) => point.ts > ts);
  return next < 0 ? points[0]! : blendPoints(points[next + 1]!, points[next]!, ts);
}
