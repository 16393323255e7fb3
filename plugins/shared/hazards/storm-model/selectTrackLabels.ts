import type { StormTrackPoint } from '@kovraCore';
import { stormCategoryOfSpeed } from './stormScale';

export type TrackLabelKind = 'latest' | 'history' | 'forecast';

export interface LabelledPoint {
  rec: StormTrackPoint;
  /** The place of the labelled point in the track. */
  index: number;
  type: TrackLabelKind;
}

type Track = readonly StormTrackPoint[];

/** An end of the track gets a label of its own unless its neighbour has one and is as near as this. */
const nearMs = 9 * 3_600_000;

function findKind(track: Track, index: number): TrackLabelKind {
  if (track[index]!.radius !== null) return 'forecast';
  return track[index - 1]?.radius === null ? 'history' : 'latest';
}

/** Whether no other point of its day, by the device's clock, is nearer to noon; of two the older one wins. */
function isNearestToNoon(track: Track, index: number): boolean {
  const own = new Date(track[index]!.ts);
  const hoursOff = (date: Date) => Math.abs(12 - date.getHours());
  const measureNeighbour = (neighbour = track[index]!) => {
    const date = new Date(neighbour.ts);
    return date.getDate() === own.getDate() ? hoursOff(date) : Infinity;
  };
  return (
    hoursOff(own) <= measureNeighbour(track[index - 1]) && hoursOff(own) < measureNeighbour(track[index + 1])
  );
}

/** Whether the storm is weaker before and after; of a longer peak its newest point counts. */
function isPeak(categories: number[], index: number): boolean {
  const own = categories[index]!;
  const newer = categories.slice(0, index).findLast((category) => category !== own);
  const older = categories.slice(index).find((category) => category !== own);
  if (newer === undefined || own < newer) return false;
  return older === undefined || (own > older && categories[index - 1] !== own);
}

/** The points of a track, newest first, that deserve a label: one a day, peaks, the newest observation, the ends. */
export function selectTrackLabels(track: Track): LabelledPoint[] {
  if (!track.length) return [];
  const categories = track.map(({ speed }) => stormCategoryOfSpeed(speed));
  const chosen = [...track.keys()].filter(
    (index) =>
      isNearestToNoon(track, index) || isPeak(categories, index) || findKind(track, index) === 'latest',
  );
  if (!chosen.length) chosen.push(0);

  const areApart = (a: number, b: number) => b - a > 1 || track[a]!.ts - track[b]!.ts > nearMs;
  const last = track.length - 1;
  if (areApart(0, chosen[0]!)) chosen.unshift(0);
  if (areApart(chosen.at(-1)!, last)) chosen.push(last);
  return chosen.map((index) => ({ rec: track[index]!, index, type: findKind(track, index) }));
}
