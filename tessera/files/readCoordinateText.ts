/** Those who write files by hand put blanks after the commas, too, and not only between two positions. */
const blankedCommas = /(^|\s)[^\s,]+,\s/;

/** Of "46,5" the part before the comma would be a place far away. */
const readNumber = (text: string | null = '') => (text?.trim() ? Number(text) : NaN);

/** A longitude and a latitude; what is no position is left out. */
export function readPair([lng, lat]: readonly (string | null)[]): [lng: number, lat: number][] {
  const pair: [number, number] = [readNumber(lng), readNumber(lat)];
  return pair.every(Number.isFinite) ? [pair] : [];
}

/** Longitude, latitude and perhaps a height, joined by commas, for each position of a line. */
export function readCoordinateText(text: string): [lng: number, lat: number][] {
  const tuples = blankedCommas.test(text) ? text.replace(/,\s+/g, ',') : text;
  return tuples
    .trim()
    .split(/\s+/)
    .flatMap((tuple) => readPair(tuple.split(',')));
}
