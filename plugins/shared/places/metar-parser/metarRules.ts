/*
 * Turns the groups of an aviation weather report into English words and, on the way, into fields
 * of one shared DecodedMetar record. `metarRules` pairs patterns with parsers: a parser gets the
 * captures, changes the record and gives the words, or nothing where there is nothing to say. The
 * patterns overlap, so their order carries meaning: a special form must stand before the wider one
 * that would also take it. Visibility, clouds and weather may come in several groups, so their
 * parsers add to what the record already holds.
 */
import { describeWeatherGroup, weatherGroup } from '../present-weather/index';
import { metresPerMile } from './computeFlyingConditions';
import type { DecodedMetar, WindUnit } from './DecodedMetar';
import { describeRunway } from './describeRunway';
import {
  changePhrases,
  cloudCoverPhrases,
  cloudTypePhrases,
  rvrPhrases,
  skyConditionPhrases,
  visibilityUnitPhrases,
  wordPhrases,
} from './phrases';
import { floorTo2, toMetresPerSecond } from './windInKnots';
import { formatValidityPeriod, formatZuluWeekdayTime, zuluToTimestamp } from './zuluTimes';

export interface MetarRule {
  /** Sticky; takes the blanks after the group too. */
  reg: RegExp;
  /** Gets the pattern's captures, fills the record and gives the group in words. */
  parser: (captures: (string | undefined)[], report: DecodedMetar) => string | undefined | void;
  /** The words of neighbouring groups of one name make one sentence; those of "Weather" wherever they stand. */
  name?: 'Visibility' | 'Clouds' | 'Weather';
  /**
   * Set for groups that a report can hold more than once, such as cloud layers and runway visual
   * ranges.
   */
  many?: boolean;
  /** Only before the first value: later, `SA` is sand and `TSRA` no station. */
  header?: boolean;
  /** What follows tells of the next hours, and must not change the observed values. */
  startsTrend?: boolean;
  metarOnly?: boolean;
  /**
   * Change words need both flags: a METAR ties clock times to them (`FM1230`), a TAF puts a period
   * DDHH/DDHH after them.
   */
  tafOnly?: boolean;
}

/**
 * The wrapper puts all alternatives of a pattern under the one `\s+` and leaves the numbers of the
 * captures as they are. A group with no blank after it does not match, so the text must end in
 * one.
 */
const group = ({ source }: RegExp) => new RegExp(`(?:${source})\\s+`, 'y');

/**
 * `M05` gives -5. `M00` would give -0, which `|| 0` makes a plain 0.
 */
const readSigned = (text: string) => Number(text.replace('M', '-')) || 0;

const limitWords: Record<string, string> = { M: 'less than ', P: 'more than ' };
const describeLimit = (letter = '') => limitWords[letter] ?? '';

/**
 * Keeps the lowest of several groups: 4000 and then `1500SW` leave 1500. Infinity lets the first
 * value win.
 */
function lowerVisibility(report: DecodedMetar, metres: number) {
  report.visibility = Math.min(report.visibility ?? Infinity, metres);
}

/**
 * `24015G25KT` gives direction 240, speed 15 and gust 25 in the written unit; in m/s the speed
 * 7.71 is rounded to 8 and the gust stays 12.86. The wind object is replaced as a whole, so gust
 * and deviation must be set after that.
 */
const readWind: MetarRule['parser'] = (captures, report) => {
  const [direction, speedLimit, speedText, gustLimit, gustText, unitText, from, to] = captures;
  const [speed, measure] = [Number(speedText), unitText as WindUnit];
  const unit = measure.toLowerCase();
  const speedMPS = toMetresPerSecond(speed, measure);
  // Both `VRB` and `///` become NaN here; only the words below tell them apart.
  const dir = Number(direction);
  // A direction that was not measured may be any.
  report.wind = Number.isNaN(dir)
    ? { variable: true, dir: 'VRB', speed, speedMPS, measure }
    : { dir, speedMPS: Math.round(speedMPS), speed, measure };
  const source =
    direction === 'VRB' ? 'variable' : direction === '///' ? 'of unknown direction' : `${direction}°`;
  let words = `Wind ${source} ${describeLimit(speedLimit)}${speed}${unit}`;
  if (gustText) {
    report.wind.gust = Number(gustText);
    report.wind.gustMPS = toMetresPerSecond(report.wind.gust, measure);
    words += `, gusting ${describeLimit(gustLimit)}${report.wind.gust}${unit}`;
  }
  if (from) {
    report.wind.deviation = { from: Number(from), to: Number(to) };
    words += `, varying from ${from}° to ${to}°`;
  }
  return words;
};

/**
 * Without KM or SM the digits are metres, and the letters after them a compass direction: `1500SW`
 * reads "1500m at south-west direction".
 */
const readVisibility: MetarRule['parser'] = ([limit, digits, unit], report) => {
  const value = Number(digits);
  if (unit === 'KM' || unit === 'SM') {
    lowerVisibility(report, value * (unit === 'KM' ? 1000 : metresPerMile));
    return `${describeLimit(limit)}${value}${visibilityUnitPhrases[unit]}`;
  }
  lowerVisibility(report, value);
  // The record keeps 9999, as it does for CAVOK; only the words differ.
  if (value === 9999) return '10km or more';
  return `${describeLimit(limit)}${value}m${unit ? visibilityUnitPhrases[unit] : ''}`;
};

const readCloudLayer: MetarRule['parser'] = ([code = '', digits, letters = ''], report) => {
  const isCeiling = code === 'BKN' || code === 'OVC';
  const type = cloudTypePhrases[letters];
  // Heights come in hundreds of feet, so `BKN025` is 2500, unless the letters `FT` say that the
  // number is in feet already. Slashes give NaN, and so no height.
  const base = Number(digits) * (letters === 'FT' ? 1 : 100);
  const height = Number.isNaN(base) ? undefined : `${base}ft`;
  // Tests the text and not the number, so that a base of 0 still counts as a height.
  if (height && code !== '///') {
    (report.clouds ??= []).push(type ? { code, base, descriptor: letters } : { code, base });
    // The ceiling is the lowest broken or overcast layer. A base of 9999 ft or more is left out:
    // `OVC120` joins the clouds but sets no `lowestClouds`.
    if (isCeiling && base < (report.lowestClouds ?? 9999)) report.lowestClouds = base;
  } else if (isCeiling || (code === '///' && !type)) {
    // A broken or overcast layer without a height may be a low ceiling, and so may a group that
    // gives neither cover nor type.
    report.isCeilingUnknown = true;
  } else if (code !== '///') {
    // Few or scattered clouds without a height make no ceiling; the empty list still shows that
    // clouds were reported.
    report.clouds ??= [];
  }
  const cover = cloudCoverPhrases[code];
  // `BKN///` gives "broken at unknown height", `//////CB` just "cumulonimbus".
  return [cover, height ?? (cover && 'at unknown height'), type].filter(Boolean).join(' ');
};

/**
 * `R24/0600V1000FT/U` stores 182.88, the lower bound in metres, while the words keep the written
 * unit: "RVR runway 24 from 600 to 1000ft with improvement".
 */
const readRvr: MetarRule['parser'] = ([runway, limit, low, highLimit, high, feet, tendency], report) => {
  (report.rvr ??= []).push(Number(low) * (feet ? 0.3048 : 1));
  const range = high
    ? `from ${describeLimit(limit)}${Number(low)} to ${describeLimit(highLimit)}${Number(high)}`
    : `${limit ? rvrPhrases[limit] : ''}${Number(low)}`;
  return `RVR runway ${runway} ${range}${feet ? 'ft' : 'm'}${tendency ? ` ${rvrPhrases[tendency]}` : ''}`;
};

/** Whatever the letter says: no pressure in hPa reaches the hundredths of an inch of mercury. */
const readPressure: MetarRule['parser'] = ([digits = ''], report) => {
  // `A2992` and `A29.92` both give 2992, which is over the limit and so 29.92 inches, or 1013 hPa;
  // `Q1013` stays as it is.
  const value = Number(digits.replace('.', ''));
  if (value < 2000) {
    report.qnh = value;
    return `QNH ${value}hPa`;
  }
  const inches = value / 100;
  report.qnh = Math.round(inches * 33.86);
  return `Altimeter ${inches}inHg`;
};

const readWeather: MetarRule['parser'] = ([written, ...parts], report) => {
  // Appends, so `weatherRaw` must be a string before the first group.
  report.weatherRaw = `${report.weatherRaw} ${written}`;
  return describeWeatherGroup(parts);
};

/**
 * Serves twice: its source is built into the sticky trend rule, and its `g` flag lets `match`
 * split the words found there.
 */
const changeWord = /TEMPO|BECMG|INTER|PROB[34]0|(?:FM|AT|TL)\d+/g;

/** Throws at a word that it has no phrase for: a trend without its time would mislead. */
function describeChange(word: string): string {
  // `FM1230` splits into FM, 12 and 30. `PROB30` lacks four final digits and is looked up whole;
  // so is `FM12`, which has no phrase and throws.
  const [, code = word, hour, minute] = /^(.+)(\d\d)(\d\d)$/.exec(word) ?? [];
  const phrase = changePhrases[code];
  if (!phrase) throw new RangeError(`no phrase for "${word}"`);
  return hour ? `${phrase} ${hour}:${minute}Z` : phrase;
}

/** In the order in which they are tried. The last one takes any group. */
export const metarRules: MetarRule[] = [
  { reg: group(/METAR|SA/), header: true, metarOnly: true, parser: () => {} },
  {
    reg: group(/(AUTO|COR|SPECI|SP)/),
    header: true,
    metarOnly: true,
    many: true,
    parser([word], report) {
      // The newest word goes in front: COR and then AUTO give "AUTO COR".
      report.rmk = `${word} ${report.rmk ?? ''}`.trim();
    },
  },
  {
    reg: group(/([A-Z][A-Z\d]{3})/),
    header: true,
    metarOnly: true,
    parser([code = ''], report) {
      report.icao = code;
    },
  },
  {
    reg: group(/(\d{6})Z/),
    header: true,
    metarOnly: true,
    parser([digits = ''], report) {
      report.issuedString = `${digits}Z`;
      // Read as a past time, day 31 seen on the 1st falls in an earlier month, not in the one that
      // has just begun.
      report.issued = zuluToTimestamp(digits, true);
    },
  },
  {
    reg: group(/CALM|\d{3}00(?:KT|KMH|MPS)/),
    // Takes any direction with speed 00, and must come before the general wind rule, which would
    // match it too. A wind already read is kept. `report.wind` has to exist by now, as only its
    // flag is set.
    parser(_, report) {
      if (report.wind.speed !== undefined) return;
      report.wind.calm = true;
      return 'Wind calm';
    },
  },
  {
    reg: group(/(\d{3}|VRB|\/{3})(P)?(\d{2,3})(?:G(P)?(\d{2,3}))?(KT|KMH|MPS)(?:\s+(\d{3})V(\d{3}))?/),
    parser: readWind,
  },
  {
    reg: group(/(NCD|SKC|CLR|NSC|CAVOK)/),
    parser([word = ''], report) {
      report.skyCondition = word;
      if (word === 'CAVOK') lowerVisibility(report, 9999);
      return skyConditionPhrases[word];
    },
  },
  {
    reg: group(/(?:(\d)\s*)?(M)?(\d)\/(\d{1,2})SM/),
    name: 'Visibility',
    many: true,
    // Must come before the whole-number rule, which would read the first digit of `1 1/2SM` as one
    // metre. `M1/4SM` gives "less than 0.25sm".
    parser([whole = '0', limit, numerator, denominator], report) {
      // A zero below the line would make the visibility infinite or NaN.
      if (!Number(denominator)) return;
      const miles = Number(whole) + Number(numerator) / Number(denominator);
      lowerVisibility(report, miles * metresPerMile);
      return `${describeLimit(limit)}${floorTo2(miles)}sm`;
    },
  },
  {
    reg: group(/([MP])?(\d{1,4})(KM|SM|[NS][EW]?|[EW])?(?:NDV)?/),
    name: 'Visibility',
    many: true,
    parser: readVisibility,
  },
  {
    reg: group(/\/{4}(?:SM|NDV)?|(NIL|CNL)/),
    // Slashes leave the capture undefined, so they get no words and no value.
    parser: ([word = '']) => wordPhrases.get(word),
  },
  {
    reg: group(/VV(\d{1,5}|\/{3})/),
    parser([digits], report) {
      if (digits === '///') {
        report.isCeilingUnknown = true;
        return 'Vertical visibility unknown';
      }
      report.verticalVisibility = Number(digits) * 100;
      return `Vertical visibility ${report.verticalVisibility}ft`;
    },
  },
  {
    // Before two digits the slashes stand for a temperature.
    reg: group(/(FEW|SCT|BKN|OVC|\/{3}(?!\d\d\s))(\d{1,5}|\/{3})([A-Z]{2,3})?\/*/),
    name: 'Clouds',
    many: true,
    parser: readCloudLayer,
  },
  {
    reg: group(/R(\d\d[LCR]?)\/([MP])?(\d{4})(?:V(P)?(\d{4}))?(FT)?\/?([DUN])?/),
    metarOnly: true,
    many: true,
    parser: readRvr,
  },
  // A visual range that is not known, and tells nothing of the runway's state.
  { reg: group(/R\d\d[LCR]?\/{5}/), metarOnly: true, many: true, parser: () => {} },
  {
    reg: group(/QFE(\d{3})/),
    metarOnly: true,
    parser([millimetres], report) {
      // 760 mm of mercury are 1013.25 hPa: `QFE745` is stored as 993, while the words keep the
      // millimetres.
      report.qfe = Math.round((Number(millimetres) * 1013.25) / 760);
      return `QFE ${millimetres}`;
    },
  },
  {
    reg: group(/(M?\d\d)\/(?:(M?\d\d)|\/\/)?/),
    parser([temperature = '', dewPoint], report) {
      report.temperature = readSigned(temperature);
      // `12/` and `12///` have no dew point, and the field is left alone.
      if (!dewPoint) return `Temperature ${report.temperature}°C`;
      report.dewPoint = readSigned(dewPoint);
      return `Temperature ${report.temperature}°C, dew point ${report.dewPoint}°C`;
    },
  },
  {
    // Some reports give the same pressure in both units.
    reg: group(/(?:A|Q(?:NH)?)(\d\d\.?\d\d|\d{3})(?:\/[AQ]?\d\d\.?\d\d)?/),
    metarOnly: true,
    many: true,
    parser: readPressure,
  },
  {
    reg: group(/(?=\S{8})R?(\d\d)([LRC])?\/?(?:(CLRD)|([\d/])([\d/])(\d\d|\/\/?))(\d\d|\/\/?)?/),
    metarOnly: true,
    many: true,
    parser: describeRunway,
  },
  {
    reg: group(new RegExp(`(${weatherGroup})`)),
    name: 'Weather',
    many: true,
    parser: readWeather,
  },
  {
    reg: group(/WS(?:\s+(ALL)\s+RWY|\s+R(?:WY)?(\d\d[LCR]?)|(\d{3})\/(\d{3})(\d{2,3})KT)/),
    many: true,
    // One branch of the pattern matches, so the other captures are undefined. `WS020/24045KT`
    // gives 2000ft, 240° and 45kt.
    parser([all, runway, height, direction, speed]) {
      if (all) return 'Wind shear on all runways';
      if (runway) return `Wind shear on runway ${runway}`;
      return `Wind shear at ${Number(height) * 100}ft, wind ${direction}° ${Number(speed)}kt`;
    },
  },
  {
    reg: new RegExp(`((?:(?:${changeWord.source})\\s*){0,3}(?:${changeWord.source})\\s+)(?=\\S)`, 'y'),
    metarOnly: true,
    startsTrend: true,
    // Up to four change words make one heading: `TEMPO FM1230` becomes "temporarily from 12:30Z:".
    // The pattern needs at least one of them, so `match` can not give null.
    parser: ([words = '']) => `${words.match(changeWord)!.map(describeChange).join(' ')}:`,
  },
  {
    reg: group(/BECMG\s+(\d{4}\/\d{4})/),
    tafOnly: true,
    parser: ([period = ''], report) => `Becoming from ${formatValidityPeriod(period, report.tzOffset)}:`,
  },
  {
    reg: group(/(INTER|TEMPO|PROB[34]0)(?:\s*(INTER|TEMPO|PROB[34]0))?\s+(\d{4}\/\d{4})/),
    tafOnly: true,
    parser([first, second, period = ''], report) {
      // The second word is optional and drops out when missing: `PROB30 TEMPO` gives "with 30%
      // probability, temporarily".
      const words = [first, second].flatMap((word) => (word ? changePhrases[word] : []));
      return `${words.join(', ')} from ${formatValidityPeriod(period, report.tzOffset)}:`;
    },
  },
  {
    reg: group(/T([XN])(M?\d\d)\/(\d{4})Z?/),
    tafOnly: true,
    many: true,
    parser([kind, value = '', time = ''], report) {
      const when = formatZuluWeekdayTime(time, report.tzOffset);
      return `${kind === 'X' ? 'Maximum' : 'Minimum'} temperature ${readSigned(value)}°C at ${when}`;
    },
  },
  { reg: group(/(\S+)/), many: true, parser: ([word = '']) => wordPhrases.get(word) },
];
