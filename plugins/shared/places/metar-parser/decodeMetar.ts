import { computeFlyingConditions } from './computeFlyingConditions';
import type { DecodedMetar } from './DecodedMetar';
import { metarRules, type MetarRule } from './metarRules';
import type { TzOffset } from './zuluTimes';

export interface DecodeOptions {
  /** Hours by which the times of a TAF's groups are moved from UTC. */
  tzOffset?: TzOffset;
  /** The text is a piece of a TAF. */
  isTAF?: boolean;
  /** The text is the body of a trend: it has no header. */
  recursive?: boolean;
}

const createReport = (raw: string, tzOffset: TzOffset): DecodedMetar => ({
  icao: '',
  tzOffset,
  raw,
  translated: '',
  weather: '',
  weatherRaw: '',
  wind: { dir: 0, speedMPS: 0 },
  issued: 0,
  issuedString: '0Z',
  flyingConditions: 'U',
});

const capitalize = (text: string) => text.charAt(0).toUpperCase() + text.slice(1);

function findRule(rules: MetarRule[], text: string, position: number) {
  for (const rule of rules) {
    rule.reg.lastIndex = position;
    const match = rule.reg.exec(text);
    if (match) return { rule, match };
  }
  return undefined;
}

/** Reads groups into the record, up to and with the words that open a trend, and tells where it stopped. */
function readGroups(text: string, start: number, allRules: MetarRule[], report: DecodedMetar) {
  const sentences: { name?: MetarRule['name']; phrases: string[] }[] = [];
  let rules = allRules;
  let position = start;
  let trend: (() => string) | undefined;

  while (!trend) {
    const found = findRule(rules, text, position);
    if (!found) break;
    const { rule, match } = found;
    const parse = () => rule.parser(match.slice(1), report) || '';
    position += match[0].length;
    if (rule.startsTrend) trend = parse;
    if (!rule.many) rules = rules.filter((other) => other !== rule);

    // A group without words interrupts nothing, so that a ceiling still counts after a garbled layer.
    const phrase = trend ? '' : parse();
    if (!phrase) continue;
    const { name } = rule;
    const last = sentences.at(-1);
    const own = name === 'Weather' ? sentences.find((other) => other.name === name) : last;
    if (name && own?.name === name) own.phrases.push(phrase);
    else sentences.push({ name, phrases: [phrase] });
    const ended = last?.name !== name && last?.name !== 'Weather' ? last?.name : undefined;
    rules = rules.filter((other) => !other.header && !(ended && other.name === ended));
  }

  const words = sentences.map(({ name, phrases }) => {
    const sentence = capitalize(`${name && name !== 'Weather' ? `${name} ` : ''}${phrases.join(', ')}`);
    if (name === 'Weather') report.weather = sentence;
    return /[:.]$/.test(sentence) ? sentence : `${sentence}.`;
  });
  return { words: words.join(' '), position, describeTrend: trend };
}

/** The text before and after the last `RMK`. */
export function splitRemarks(text: string): [body: string, remarks?: string] {
  const mark = [...text.matchAll(/\sRMK\s/g)].at(-1);
  return mark ? [text.slice(0, mark.index), text.slice(mark.index + mark[0].length).trim()] : [text];
}

/** Reads a METAR, a trend or a piece of a TAF. No text makes it throw; groups that it does not know are left out. */
export function decodeMetar(text: string, options: DecodeOptions = {}): DecodedMetar {
  const { tzOffset = 0, isTAF = false, recursive = false } = options;
  const report = createReport(text, tzOffset);
  const [groups, remarks] = splitRemarks(text.replace('=', '').trim());
  if (remarks) report.rmk = remarks;
  const body = `${groups.trim()} `;
  const rules = metarRules.filter((rule) => !(isTAF ? rule.metarOnly : rule.tafOnly));
  const trendRules = rules.filter((rule) => !rule.header);

  let part = readGroups(body, 0, recursive ? trendRules : rules, report);
  const paragraph = [part.words];
  try {
    while (part.describeTrend) {
      paragraph.push(part.describeTrend());
      part = readGroups(body, part.position, trendRules, createReport('', tzOffset));
      paragraph.push(part.words);
    }
    report.translated = paragraph.filter(Boolean).join(' ');
  } catch (error) {
    report.error = `Parsing error, invalid format due to the undefined or NaN values in translated string: ${paragraph.join(' ')}`;
    report.translated = text;
    console.error(report.error, text, error);
  }

  report.weatherRaw = report.weatherRaw.trim();
  report.flyingConditions = computeFlyingConditions(report);
  return report;
}
