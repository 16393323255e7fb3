import { format, store } from '@kovraCore';
import { followClock } from '../../state/live-metric/index';
import { describeWebcamAge, type Timespan } from '../webcam-client/index';

const unknown = '---';

function formatDate(ts: number, timespan: Timespan): string {
  const year = timespan === 'month' ? undefined : 'numeric';
  const fields = { calendar: 'gregory', day: 'numeric', month: 'short', year } as const;
  return new Date(ts).toLocaleDateString(store.get('usedLang'), fields);
}

/** As exactly as frames of the timespan differ. */
export function frameTimeText(ts: number | undefined, timespan: Timespan): string {
  if (!ts) return unknown;
  followClock();
  if (timespan === 'day') return format.tsToFormattedTime(ts);
  const date = formatDate(ts, timespan);
  return timespan === 'month' ? `${date} ${format.tsToFormattedTime(ts)}` : date;
}

const lengths = { day: [24, 'hour'], month: [30, 'day'], year: [1, 'year'] } as const;

/** For the closed list of timespans: as short as the user's language writes it. */
export function shortTimespan(timespan: Timespan): string {
  if (timespan === 'lifetime') return '∞';
  const [length, unit] = lengths[timespan];
  const fields = { style: 'unit', unit, unitDisplay: 'narrow', numberingSystem: 'latn' } as const;
  return length.toLocaleString(store.get('usedLang'), fields);
}

/** For the badge on the picture. */
export function freshTitleText(ts: number | undefined, timespan: Timespan, age: string): string {
  const time = frameTimeText(ts, timespan);
  return age && timespan === 'day' ? `${time} · ${age}` : time;
}

/** For the labels under the timeline. */
export function timeLabelText(ts: number | undefined, timespan: Timespan): string {
  if (!ts) return unknown;
  return timespan === 'day' ? describeWebcamAge(ts).text : formatDate(ts, timespan);
}
