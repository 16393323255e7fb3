import { format, store, trans, utils, type TextKey } from '@kovraCore';
import type { CapAlertRecord } from '../shared/hazards/cap-utils/index';
import { followClock } from '../shared/state/live-metric/index';
import { writeDay } from '../shared/time/write-day/index';
import { createOffsetReader, type TimeZone } from '../shared/time/zone-offset/index';

export interface Paragraph {
  label?: string;
  text: string;
}

/** Shorter ones say nothing beyond the event's name. */
const leastHeadlineLength = 11;
const leastInstructionLength = 51;
/** How many services open a paragraph: "* WHERE..." */
const marker = /\*\s+([A-Z][A-Za-z\d ]*)\.{3}/;

const isSameDanger = (a: CapAlertRecord, b: CapAlertRecord) =>
  a.ident?.[1] === b.ident?.[1] && a.severity === b.severity && a.start === b.start && a.end === b.end;

/** The languages on offer, the one to show, and the warnings, each danger once. */
export function chooseLanguage(records: readonly CapAlertRecord[], wanted: string) {
  const languages = [...new Set(records.flatMap((record) => record.languages ?? []))];
  const language = [wanted, 'en'].find((code) => languages.includes(code)) ?? languages[0] ?? wanted;
  const isReadable = ({ info }: CapAlertRecord) =>
    Boolean(info?.[language]) || !languages.some((code) => info?.[code]);
  const readable = records.filter(isReadable);
  // Some services issue a record for each language. What is told in no other than a foreign one is shown in that.
  const list = records.filter(
    (record) => isReadable(record) || !readable.some((other) => isSameDanger(record, other)),
  );
  return { languages, language, list };
}

/** Tells the warnings apart, also when they have been loaded anew. */
export function listKeys(records: readonly CapAlertRecord[]): string[] {
  const counts = new Map<string, number>();
  return records.map(({ ident, severity, start, end, areaDesc }) => {
    const key = [ident, severity, start, end, areaDesc].join();
    const count = counts.get(key) ?? 0;
    counts.set(key, count + 1);
    return `${key} ${count}`;
  });
}

function splitParagraphs(text: string, label?: string): Paragraph[] {
  const [first, ...rest] = text.split(marker).map((part) => part.replaceAll('\n', ' ').trim());
  const paragraphs: Paragraph[] = first || label ? [{ label, text: first! }] : [];
  for (let i = 0; i < rest.length; i += 2) paragraphs.push({ label: rest[i], text: rest[i + 1]! });
  return paragraphs;
}

/** The texts of a warning in a language, or else in any that it has. */
export function describeWarning(record: CapAlertRecord, language: string) {
  const wording = record.info?.[language] ?? Object.values(record.info ?? {}).find(Boolean) ?? {};
  const { headline = '', description, instruction = '' } = wording;
  return {
    event: wording.event || record.event,
    sender: wording.senderName || record.senderName || record.author,
    paragraphs: [
      ...splitParagraphs(description || (headline.length >= leastHeadlineLength ? headline : '')),
      ...(instruction.length >= leastInstructionLength
        ? splitParagraphs(instruction, trans.t.WARNING_INSTRUCTIONS)
        : []),
    ],
  };
}

/** The standard has words for it; what a service says in its own stays. */
export const describeCertainty = (certainty: string): string =>
  trans.t[`CERTAINTY_${certainty.toUpperCase()}` as TextKey] ?? certainty;

/** In the time of the warned area; in UTC if the user wants that or the local hour is not told. */
export function describeTime(
  ts: number | undefined,
  local: CapAlertRecord['startLocal'],
  zone: TimeZone = {},
): string | undefined {
  followClock();
  const hour = parseInt(String(local?.hour), 10);
  const isHourTold = !Number.isNaN(hour);
  if (ts !== undefined && (store.get('zuluMode') || !isHourTold))
    return `${writeDay(utils.toLocalTime(ts, 0), true)}, ${format.hourMinuteUTC(ts)}`;
  if (!local) return undefined;
  const day = `${trans.t[local.weekday as TextKey] ?? local.weekday} ${local.day}`;
  if (!isHourTold) return day;
  // Some services round to the next hour what ends a second before it.
  const { h, m } = utils.toLocalTime(ts ?? NaN, createOffsetReader(zone)(ts ?? NaN));
  return `${day}, ${format.getHoursFunction()(hour, h === hour ? m : 0)}`;
}
