import { glyphs } from '../../shared/ui/glyph/index';

export type TideEvent = readonly [seconds: number, code: string, ...rest: unknown[]];

export interface TideState {
  /** A letter, or a character of the icon font. */
  sign: string;
  isGlyph: boolean;
  /** How much of the icon has the lower colour, in per cent. */
  fill: number;
  lower: string;
  upper: string;
}

const blue = '#3e6cbf';
const brown = '#8e680f';
const amber = '#af8212';
const green = '#006400';
const peaks = ['HT', 'ME', 'MF'];

const unknown: TideState = { sign: glyphs.anchor, isGlyph: true, fill: 100, lower: blue, upper: blue };

const isSlack = (code: string) => code.startsWith('S');

/** What the tide or its current does at a time, as a sign over a level that rises and falls. */
export function findTideState(events: readonly TideEvent[] | null | undefined, now: number): TideState {
  const index =
    events?.findIndex(([start], i) => start < now && now <= (events[i + 1]?.[0] ?? -Infinity)) ?? -1;
  if (!events || index < 0) return unknown;
  const [[start, code], [end, nextCode]] = [events[index]!, events[index + 1]!];
  const isCurrent = code !== 'HT' && code !== 'LT';
  const isFalling = peaks.includes(code);
  const margin = (isCurrent ? 0.3 : 0.15) * (end - start);
  const [from, to] = [start + margin, end - margin];
  const risen = Math.trunc(100 * Math.min(Math.max((now - from) / (to - from), 0), 1));
  const fill = isFalling ? 100 - risen : risen;

  if (isCurrent) {
    const isNearSlack = (now < from && isSlack(code)) || (now > to && isSlack(nextCode));
    const running = isSlack(code) && !isSlack(nextCode) ? nextCode : code;
    return { sign: isNearSlack ? 'S' : running.charAt(1), isGlyph: false, fill, lower: amber, upper: green };
  }
  const letter = now < from ? code.charAt(0) : now > to ? nextCode.charAt(0) : '';
  const arrow = isFalling ? glyphs.arrowDown : glyphs.arrowUp;
  return { sign: letter || arrow, isGlyph: !letter, fill, lower: blue, upper: brown };
}
