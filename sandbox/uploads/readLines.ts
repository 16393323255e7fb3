/*
 * Turns the text of a GPX, KML or GeoJSON file into lists of [lon, lat] points, one list for a
 * line or a single place. Each format has its own loose reader, which may leave NaN in its points.
 * `readLines` picks the reader, then drops the points out of range and the lists that this leaves
 * empty.
 */
import type { RoutePoints } from '../world/products/routeSamples';
import type { UploadedFile } from './createUploads';

function readGpx(content: string): RoutePoints[] {
  const lines: RoutePoints[] = [[]];
  for (const [, tag, attributes] of content.matchAll(/<(trkseg|rte|wpt|trkpt|rtept)\b([^<>]*)>/g)) {
    const read = (name: string) => Number(new RegExp(`\\b${name}=["']([^"']{1,30})`).exec(attributes!)?.[1]);
    if (tag !== 'trkpt' && tag !== 'rtept') lines.push([]);
    // A `trkseg` or `rte` tag has no position and adds [NaN, NaN], which fails the range check in
    // `readLines`. A `wpt` opens a list with its own point.
    lines.at(-1)!.push([read('lon'), read('lat')]);
  }
  return lines;
}

const readKml = (content: string): RoutePoints[] =>
  [...content.matchAll(/<coordinates>([^<]*)/g)].map(([, list]) =>
    list!.split(/\s+/).map((place) => place.split(',').map(parseFloat) as RoutePoints[number]),
  );

function readGeoJson(value: unknown, isInCoordinates = false): RoutePoints[] {
  if (!value || typeof value !== 'object') return [];
  if (isInCoordinates && Array.isArray(value)) {
    // A point such as [7, 46] becomes a line of one. A polygon passes neither test, so the
    // recursion below takes each ring as a line.
    if (typeof value[0] === 'number') return [[value as RoutePoints[number]]];
    if (typeof value[0]?.[0] === 'number') return [value.filter(Array.isArray) as RoutePoints];
  }
  return Object.entries(value).flatMap(([key, part]) =>
    readGeoJson(part, isInCoordinates || key === 'coordinates'),
  );
}

/** The lines and single places of a file, roughly: enough for a small picture of it. */
export function readLines({ type, content }: UploadedFile): RoutePoints[] {
  try {
    const lines =
      type === 'gpx'
        ? readGpx(content)
        : type === 'kml'
          ? readKml(content)
          : readGeoJson(JSON.parse(content));
    return lines
      .map((line) => line.filter(([lon, lat]) => Math.abs(lat) <= 90 && Math.abs(lon) <= 360))
      .filter((line) => line.length);
  } catch {
    // Malformed JSON ends here as well, so a broken file gives no lines instead of an error.
    return [];
  }
}
