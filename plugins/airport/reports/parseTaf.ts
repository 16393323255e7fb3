import {
  computeFlyingConditions,
  decodeMetar,
  formatValidityPeriod,
  formatZuluWeekdayTime,
  splitRemarks,
  zuluToTimestamp,
  type DecodedMetar,
  type FlightRules,
  type TzOffset,
} from '../../shared/places/metar-parser/index';

export interface TafSubSegment {
  flyingConditions: FlightRules;
  raw: string;
  translated: string;
}

export interface TafSegment {
  /** The heading, which tells from when. */
  translated: string;
  /** Up to the first change group. */
  raw: string;
  /** The prevailing conditions, then the change groups. */
  subSegments: TafSubSegment[];
}

export interface TafRecord {
  icao: string;
  issued: number;
  isAmended: boolean;
  /** The header as written. */
  raw: string;
  remarks?: string;
  segments: TafSegment[];
}

/** Infinite where nothing was told. */
interface Limits {
  visibility: number;
  lowestClouds: number;
  isCeilingUnknown?: boolean;
}

const header = /^TAF (?:([A-Z]{3}) )?(\w{4}) (\d{6})Z (\d{4}\/\d{4})(?= |$)/;

/** The second word of "PROB30 TEMPO" or "TEMPO BECMG" belongs to the first. */
const changeGroupStart = /(?= (?:PROB[34]0 ?TEMPO|TEMPO BECMG|BECMG|INTER|TEMPO|PROB[34]0)\b)/;
const unfinishedKeyword = /^ (?:PROB[34]0|TEMPO)$/;

/** ft; where a piece tells of a sky without a ceiling. */
const noCeiling = 99_999;

/** Whoever tells of the sky tells all of it: no broken or overcast layer then means no ceiling. */
function applyPiece(running: Limits, piece: DecodedMetar): Limits {
  const { clouds, skyCondition, verticalVisibility, isCeilingUnknown } = piece;
  const visibility = piece.visibility ?? running.visibility;
  const tellsSky = clouds || skyCondition || verticalVisibility !== undefined || isCeilingUnknown;
  if (!tellsSky) return { ...running, visibility };
  const limit = verticalVisibility ?? (isCeilingUnknown ? running.lowestClouds : noCeiling);
  return { visibility, lowestClouds: Math.min(piece.lowestClouds ?? limit, limit), isCeilingUnknown };
}

function parseTafChangeGroups(body: string, tzOffset: TzOffset): TafSubSegment[] {
  const pieces: string[] = [];
  for (const part of `. ${body}`.split(changeGroupStart)) {
    pieces.push(unfinishedKeyword.test(pieces.at(-1) ?? '') ? pieces.pop() + part : part);
  }

  let running: Limits = { visibility: Infinity, lowestClouds: Infinity };
  return pieces.map((text) => {
    const raw = text.slice(1).trim();
    const piece = decodeMetar(raw, { isTAF: true, tzOffset });
    const limits = applyPiece(running, piece);
    if (!/TEMPO|INTER/.test(raw)) {
      // What is only possible may make later hours worse, never better.
      const least = raw.startsWith('PROB') ? running : limits;
      running = {
        visibility: Math.min(limits.visibility, least.visibility),
        lowestClouds: Math.min(limits.lowestClouds, least.lowestClouds),
        isCeilingUnknown: limits.isCeilingUnknown || least.isCeilingUnknown,
      };
    }
    return { flyingConditions: computeFlyingConditions(limits), raw, translated: piece.translated };
  });
}

/** Nothing for a text without a readable header. Times are told `tzOffset` hours from UTC. */
export function parseTaf(taf: string, tzOffset: TzOffset): TafRecord | undefined {
  const text = taf.replace(/\s+/g, ' ').trim().replace(/ ?=$/, '');
  const [raw, type, icao = '', issued = '', validity = ''] = header.exec(text) ?? [];
  if (!raw) {
    console.error('TAF header not found or invalid format', taf);
    return undefined;
  }
  const [body, remarks] = splitRemarks(text.slice(raw.length));
  const segments = body
    .trim()
    .split(/ (?=FM\d{6}\b)/)
    .map((segment) => {
      const [fromGroup = '', from] = /^FM(\d{6}) ?/.exec(segment) ?? [];
      const subSegments = parseTafChangeGroups(segment.slice(fromGroup.length), tzOffset);
      const when = from ? formatZuluWeekdayTime(from, tzOffset) : formatValidityPeriod(validity, tzOffset);
      return { translated: `From ${when}:`, raw: (fromGroup + subSegments[0]!.raw).trim(), subSegments };
    });
  return { icao, issued: zuluToTimestamp(issued, true), isAmended: type === 'AMD', raw, remarks, segments };
}
