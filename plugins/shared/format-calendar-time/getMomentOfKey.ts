import { utils } from '@kovraCore';

const { tsHour, tsDay } = utils;

/** Where a key takes a time control that is at `ts`: to the next full hour, by a day, or to an end. */
export function getMomentOfKey(key: string, ts: number, start: number, end: number): number | undefined {
  const moments: Record<string, number> = {
    ArrowRight: Math.floor(ts / tsHour + 1) * tsHour,
    ArrowLeft: Math.ceil(ts / tsHour - 1) * tsHour,
    PageUp: ts + tsDay,
    PageDown: ts - tsDay,
    Home: start,
    End: end,
  };
  const aliases: Record<string, string> = { ArrowUp: 'ArrowRight', ArrowDown: 'ArrowLeft' };
  const moment = moments[aliases[key] ?? key];
  return moment === undefined ? undefined : utils.clamp(moment, start, end);
}
