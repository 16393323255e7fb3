/*
 * Writes a forecast by watching the sample world ahead of time. writeTaf opens with the weather at
 * the start, then walks through blocks of three hours and compares each with the prevailing
 * weather told so far. A clear difference adds a line of change and becomes the new prevailing
 * weather; after that, writeRisk may add what passes for a while. The order matters, since a risk
 * is measured against what the reader has already been told.
 */
import { hourMs, minuteMs, observe } from '../stations/observe';
import type { Weather } from '../world/weatherAt';
import type { Airport } from './airport';
import {
  describePresentWeather,
  findFlightCategory,
  isNorthAmerican,
  writeDayHour,
  writeSky,
  writeTime,
  writeWind,
} from './reportGroups';

const cycleMs = 6 * hourMs;
const blockHours = 3;

/**
 * The place in the string is the rank, from 0 for the best category to 3 for the worst.
 */
const rankBadness = (weather: Weather) => 'VMIL'.indexOf(findFlightCategory(weather));

const hasOtherSky = (first: Weather, second: Weather) =>
  rankBadness(first) !== rankBadness(second) ||
  describePresentWeather(first) !== describePresentWeather(second);

/**
 * The distance between the two wind vectors, so a turn of the wind counts as well as a change of
 * speed.
 */
const hasOtherWind = (first: Weather, second: Weather) =>
  Math.hypot(first.windEast - second.windEast, first.windNorth - second.windNorth) > 3.5;

/** A period that ends at midnight ends at hour 24. */
function writePeriod(from: number, to: number): string {
  // A period up to midnight before the 5th ends as 0424, not 0500.
  const end = writeDayHour(to).endsWith('00')
    ? `${writeDayHour(to - hourMs).slice(0, 2)}24`
    : writeDayHour(to);
  return `${writeDayHour(from)}/${end}`;
}

/** What may come for a while in a block, beside its prevailing weather. */
function writeRisk(icao: string, prevailing: Weather, hours: Weather[], period: string): string | undefined {
  const worst = hours.reduce((first, second) => (rankBadness(second) > rankBadness(first) ? second : first));
  if (rankBadness(worst) > rankBadness(prevailing)) return `TEMPO ${period} ${writeSky(icao, worst, true)}`;
  const showery = hours.find(({ showers }) => showers > 0.03);
  // Showers are told only while the prevailing category is V or M.
  if (!showery || rankBadness(prevailing) > 1) return undefined;
  const shower = { ...showery, rain: 1 + showery.rain, visibility: Math.min(showery.visibility, 4000) };
  const chance = isNorthAmerican(icao) ? 'PROB30' : showery.showers > 0.3 ? 'PROB40 TEMPO' : 'PROB30 TEMPO';
  // Snow grows by the same factor as rain, which keeps its share and so the kind of fall: 0.15 in
  // 0.2 becomes 0.9 in 1.2. The lower bound avoids dividing by zero in a dry hour.
  shower.snowfall *= shower.rain / Math.max(showery.rain, 0.001);
  return `${chance} ${period} ${writeSky(icao, shower, true)}`;
}

/** The newest forecast of an airport: 24 hours of the sample world, every six hours; some airports amend theirs. */
export function writeTaf(airport: Airport, now: number): string {
  const { icao, seed } = airport;
  // A cycle is taken up half an hour ahead: at 11:40 it is already that of 12:00, issued at 11:00
  // or, if amended, at 11:30.
  const cycle = Math.floor((now + 30 * minuteMs) / cycleMs) * cycleMs;
  const isAmended = seed % 5 === 0;
  // An amended forecast starts at the latest even hour, but not before its cycle. At 15:10 it
  // starts at 14:00 and still ends with the cycle, so it covers 22 hours.
  const start = isAmended ? Math.max(cycle, Math.floor(now / (2 * hourMs)) * 2 * hourMs) : cycle;
  const end = cycle + 24 * hourMs;
  const writeAll = (weather: Weather) => `${writeWind(icao, weather)} ${writeSky(icao, weather, true)}`;

  let prevailing = observe(airport, start);
  const issued = start - (isAmended ? 30 : 60) * minuteMs;
  const header = `TAF ${isAmended ? 'AMD ' : ''}${icao} ${writeTime(issued)}Z ${writePeriod(start, end)}`;
  const lines = [`${header} ${writeAll(prevailing)}`];
  for (let from = start; from < end; from += blockHours * hourMs) {
    const to = Math.min(from + blockHours * hourMs, end);
    const hours = Array.from({ length: (to - from) / hourMs }, (_, i) => observe(airport, from + i * hourMs));
    // The second hour stands for the block. The last block of an amended forecast may have a
    // single hour, which then serves instead.
    const next = hours[1] ?? hours[0]!;
    const [isNewWind, isNewSky] = [hasOtherWind(prevailing, next), hasOtherSky(prevailing, next)];
    // The header has told the first block already.
    if (from > start && (isNewWind || isNewSky)) {
      if (isNorthAmerican(icao) || (isNewWind && isNewSky)) {
        lines.push(`FM${writeTime(from)} ${writeAll(next)}`);
      } else {
        const groups = isNewWind ? writeAll(next) : writeSky(icao, next, true);
        lines.push(`BECMG ${writePeriod(from, Math.min(from + 2 * hourMs, end))} ${groups}`);
      }
      // Replaced only when a change is written, so slow drift adds up until it passes a limit.
      prevailing = next;
    }
    const risk = writeRisk(icao, prevailing, hours, writePeriod(from, to));
    if (risk) lines.push(risk);
  }
  return `${lines.join('\n  ')}=`;
}
