import { readCoordinateText, readPair } from './readCoordinateText';

/** A document in which most positions of tracks and lines stand in numbers beside the text. */
export interface CondensedXML {
  /** An element with the attribute `condensed` stands for several: it tells the first and the end of their positions. */
  text: string;
  /** Latitude, longitude and time (in ms; NaN without one) of each. */
  positions: Float64Array<ArrayBuffer>;
}

const prefix = '(?:[\\w.-]+:)?';
const point = `${prefix}(?:trkpt|rtept)`;
/** No references to characters, and none of the zeros that a failing device leaves in its files. */
const plain = '[^<&\\0]*';
const attribute = `\\s+(lat|lon)\\s*=\\s*["']([^"'<&\\0]*)["']`;

/** Comments and quoted texts are passed over whole. A search ends at the next point, closed or not. */
const placesOrQuotes = new RegExp(
  [
    '<!--[^]*?(?:-->|$)',
    '<!\\[CDATA\\[[^]*?(?:\\]\\]>|$)',
    `<(${point})${attribute}${attribute}\\s*(?:/>|>(${plain}(?:<(?!!|/?${point}[\\s>])${plain})*)</\\1\\s*>)`,
    `<(${prefix}(?:coordinates|coord|when))>(${plain})</\\7\\s*>`,
  ].join('|'),
  'g',
);
const time = new RegExp(`<${prefix}time(?:\\s[^<>]*)?>([^<]*)<`);
/** The time is the point's own, and no extension has one: in a form, elements without others inside come before it. */
const onlyOwnTime = new RegExp(
  `^[^<]*(?:<(?!/|${prefix}time[\\s>])(?:[^<>]*/>|[^<>]*></[^<>]*>))*<${prefix}time[\\s>](?![^]*<${prefix}time[\\s>])`,
);
/** What a popup tells. */
const description = new RegExp(`<${prefix}(?:name|desc|link)[\\s/>]`);

/**
 * Takes the positions out of a GPX or KML text, since browsers need seconds to parse those of a long track. Of points
 * that are written alike the first one stays, so that the parser still judges them, and so do those with a description.
 */
export function condenseXML(text: string): CondensedXML {
  const positions: number[] = [];
  const parts: string[] = [];
  const seenForms = new Set<string>();
  let copied = 0;
  /** Elements of one kind that follow each other. */
  let run: { kind: string; start: number; end: number; first: number } | undefined;

  function closeRun(): void {
    if (!run) return;
    const { kind, start, end, first } = run;
    // The parser's messages name the line.
    const lineBreaks = text.slice(start, end).replace(/[^\n]+/g, '');
    parts.push(
      text.slice(copied, start),
      `<${kind} condensed="${first} ${positions.length / 3}"/>`,
      lineBreaks,
    );
    copied = end;
    run = undefined;
  }

  function take(
    kind: string,
    start: number,
    end: number,
    found: [lng: number, lat: number][],
    ms = NaN,
  ): void {
    if (run?.kind !== kind || kind === 'coordinates' || text.slice(run.end, start).trim()) {
      closeRun();
      run = { kind, start, end, first: positions.length / 3 };
    }
    run.end = end;
    for (const [lng, lat] of found) positions.push(lat, lng, ms);
  }

  for (const match of text.matchAll(placesOrQuotes)) {
    const [whole, pointName, firstName, first, secondName, second, content = '', lineName, line = ''] = match;
    const end = match.index + whole.length;
    if (pointName) {
      const form = `${pointName} ${firstName} ${secondName} ${content.replace(/(^|>)[^<]*/g, '$1')}`;
      if (seenForms.has(form)) {
        const pair = firstName === 'lon' ? [first!, second!] : [second!, first!];
        const ms = Date.parse(time.exec(content)?.[1]!.trim() ?? '');
        take(pointName.slice(-5), match.index, end, readPair(pair), ms);
      } else if (
        firstName !== secondName &&
        !description.test(form) &&
        (!time.test(form) || onlyOwnTime.test(form))
      ) {
        seenForms.add(form);
      }
    } else if (lineName?.endsWith('coordinates')) {
      take('coordinates', match.index, end, readCoordinateText(line));
    } else if (lineName) {
      // Nobody reads the times, which stand before or between the positions.
      take('coord', match.index, end, lineName.endsWith('when') ? [] : readPair(line.trim().split(/\s+/)));
    }
  }
  closeRun();
  parts.push(text.slice(copied));
  return { text: parts.join(''), positions: Float64Array.from(positions) };
}
