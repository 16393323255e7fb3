/*
 * Makes up the notices of an airport from its seed and its runways. Every start and end is an
 * offset in days from the last UTC midnight, so on any day the list holds the same mix of running,
 * permanent, coming and expired ones. listNotams writes both the raw text and the separate fields,
 * and describeValidity words each period as seen from now.
 */
import { hourMs } from '../stations/observe';
import type { Airport } from './airport';
import { layOutRunways } from './layOutRunways';
import { writeDigits } from './reportGroups';

const dayMs = 24 * hourMs;

/** YYMMDDHHMM */
const writeStamp = (ts: number) => new Date(ts).toISOString().replace(/\D/g, '').slice(2, 12);

function describeValidity(from: number, to: number | undefined, now: number) {
  // Below two days it counts hours, rounded up, so 30.2 hours read as 31 h; beyond that it rounds
  // to the nearest day.
  const inDays = (ms: number) =>
    ms < 2 * dayMs ? `${Math.ceil(ms / hourMs)} h` : `${Math.round(ms / dayMs)} days`;
  // The start is looked at first, so even a permanent notice would count as coming until it
  // begins.
  if (from > now) return { validity: 1, validityStr: `Starts in ${inDays(from - now)}` };
  if (to === undefined) return { validity: 0, validityStr: 'Permanent' };
  if (to < now) return { validity: -1, validityStr: `Expired ${inDays(now - to)} ago` };
  return { validity: 0, validityStr: `Valid for ${inDays(to - now)} more` };
}

/** Valid, permanent, coming and expired notices. Their times follow the day; their numbers stay. */
export function listNotams(airport: Airport, now: number) {
  const { icao, seed } = airport;
  const strips = layOutRunways(airport);
  const name = ({ idents: [low, high] }: (typeof strips)[number]) =>
    high ? `RWY ${low}/${high}` : `FATO ${low}`;
  const main = strips[0]!;
  // Fractions of a day set the hour: 2.875 to 3.125 runs from 21:00 to 03:00, and -0.25 is 18:00
  // yesterday, which is past at any hour of today.
  const notices: [code: string, text: string, fromDays: number, toDays?: number][] = [
    ['QMXLC', 'TWY B BTN TWY A AND APRON CLSD DUE TO WIP.', -3, 4.75],
    [
      'QOBCE',
      `CRANE ERECTED 1.${seed % 9}NM NE OF ARP, HGT ${120 + (seed % 90)}FT AGL. DAY AND NIGHT MARKED.`,
      -20,
      41.5,
    ],
    ['QFAHX', 'INCREASED BIRD ACTIVITY ON AND IN VICINITY OF AD. EXERCISE CAUTION.', -9, 12.5],
    ...strips
      .filter(({ isClosed }) => isClosed)
      .map((strip): [string, string, number] => ['QMRLC', `${name(strip)} CLSD.`, -200]),
    ['QCACF', `ATIS FREQ CHANGED TO 1${18 + (seed % 17)}.${1 + (seed % 8)}25 MHZ. AMEND AIP AD 2.18.`, -60],
    ['QMRLC', `${name(main)} CLSD FOR MAINT OF LIGHTS.`, 2.875, 3.125],
    ['QFUAU', 'FUEL AVGAS 100LL NOT AVBL.', -5, -0.25],
  ];
  const today = Math.floor(now / dayMs) * dayMs;
  return notices.map(([code, body, fromDays, toDays], index) => {
    const from = today + fromDays * dayMs;
    const to = toDays === undefined ? undefined : today + toDays * dayMs;
    const end = to === undefined ? 'PERM' : writeStamp(to) + (code === 'QOBCE' ? 'EST' : '');
    // At most one strip is closed, so the last index is 6 and the number stays within four digits:
    // 8999 + 6 * 37 = 9221.
    const number = `A${writeDigits((seed % 9000) + index * 37, 4)}/26`;
    const qualifiers = `${icao.slice(0, 2)}XX/${code}/IV/NBO/A/000/999`;
    return {
      id: `${icao}-${number}`,
      raw: `${number} NOTAMN Q) ${qualifiers} A) ${icao} B) ${writeStamp(from)} C) ${end} E) ${body}`,
      body,
      fromTo: `${writeStamp(from)}-${end}`,
      ...describeValidity(from, to, now),
    };
  });
}
