import { utils, type StoredCalendar } from '@kovraCore';
import type { Readable, Writable } from 'svelte/store';

/** What the time controls read of a calendar. */
export type TimelineCalendar = Pick<StoredCalendar, 'start' | 'end' | 'days'>;

/** A moment that the user chooses within a forecast. */
export interface Moments {
  calendar: Readable<TimelineCalendar | null>;
  timestamp: Pick<Writable<number>, 'subscribe' | 'set'>;
}

export const getForecastDays = ({ days }: TimelineCalendar): StoredCalendar['days'] =>
  days.filter((day) => day.hasForecast);

/** Up to which day a segment of the bar reaches, and where it ends in percent: the near future gets more room. */
function getSegmentEnds(dayCount: number): [dayNumber: number, percent: number][] {
  const last: [number, number] = [dayCount, 100];
  if (dayCount < 6) return [last];
  if (dayCount < 10) return [[Math.round(0.3 * dayCount), 40], last];
  return [[2, 20], [5, 40], last];
}

/** From moments to percent of a time bar, 0 at its left end; `isClipped` keeps the results on the bar. */
export function timelineScale(calendar: TimelineCalendar, isClipped = false): utils.Scale {
  const days = getForecastDays(calendar);
  if (!days.length) {
    const { start } = calendar;
    return { get: () => 0, invert: () => start };
  }
  let [time, percent] = [calendar.start, 0];
  const segments = getSegmentEnds(days.length).map(([dayNumber, endPercent]) => {
    const endTime = days[dayNumber - 1]!.end;
    const scale = utils.scaleLinear({
      domain: [time, endTime],
      range: [percent, endPercent],
      clip: isClipped,
    });
    [time, percent] = [endTime, endPercent];
    return { scale, endTime, endPercent };
  });
  const last = segments.at(-1)!;
  return {
    get: (ts) => (segments.find(({ endTime }) => ts <= endTime) ?? last).scale.get(ts),
    invert: (value) => (segments.find(({ endPercent }) => value <= endPercent) ?? last).scale.invert(value),
  };
}
