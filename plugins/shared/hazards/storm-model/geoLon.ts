export type Position = [lat: number, lon: number];
export type Path = Position[];

export const radians = Math.PI / 180;

export type Direction = [x: number, y: number, z: number];

export const stormPointLatLng = ({ lat, lon }: { lat: number; lon: number }): Position => [lat, lon];

/** From the centre of the Earth, with a length of 1. */
export const toDirection = ([lat, lon]: Position): Direction => [
  Math.cos(lat * radians) * Math.cos(lon * radians),
  Math.cos(lat * radians) * Math.sin(lon * radians),
  Math.sin(lat * radians),
];

/** From -180 up to, but without, 180. */
export const normalizeLon = (lon: number): number => lon - 360 * Math.floor((lon + 180) / 360);

export const normalizePoint = ([lat, lon]: Position): Position => [lat, normalizeLon(lon)];
export const shiftPoint = ([lat, lon]: Position, offset: number): Position => [lat, lon + offset];

const isPath = (paths: Path | Path[]): paths is Path => typeof paths[0]?.[0] === 'number';

function changePoints<Paths extends Path | Path[]>(paths: Paths, change: (point: Position) => Position) {
  return (isPath(paths) ? paths.map(change) : paths.map((path) => path.map(change))) as Paths;
}

/** Like `shiftPath`, it takes one path or several. */
export const normalizePath = <Paths extends Path | Path[]>(paths: Paths): Paths =>
  changePoints(paths, normalizePoint);

export const shiftPath = <Paths extends Path | Path[]>(paths: Paths, offset = 0): Paths =>
  changePoints(paths, (point) => shiftPoint(point, offset));

/** The same meridian, at most 180 degrees from the reference. */
export function unwrapLon(reference: number, lon: number): number {
  const way = lon - reference;
  return Math.abs(way) > 180 ? lon - Math.sign(way) * Math.round(Math.abs(way) / 360) * 360 : lon;
}

/** Lets the longitudes run on beyond 180 instead of leaping. */
export function unwrapPath(path: Path): Path {
  let previous = path[0]?.[1] ?? 0;
  return path.map(([lat, lon]) => [lat, (previous = unwrapLon(previous, lon))]);
}

/** Where the step, as a straight line on the Mercator map, meets the 180th meridian. */
function mercatorCrossingLat([fromLat, fromLon]: Position, [toLat, toLon]: Position): number {
  const toHeight = (lat: number) => Math.asinh(Math.tan(lat * radians));
  const edge = fromLon < 0 ? -180 : 180;
  const share = (edge - fromLon) / (unwrapLon(fromLon, toLon) - fromLon || 1);
  return Math.atan(Math.sinh((1 - share) * toHeight(fromLat) + share * toHeight(toLat))) / radians;
}

/** The same for the shortest way over the ground. */
function greatCircleCrossingLat(from: Position, to: Position): number {
  const [x1, y1, z1] = toDirection(from);
  const [x2, y2, z2] = toDirection(to);
  return Math.atan((y1 * z2 - y2 * z1) / (x1 * y2 - x2 * y1)) / radians;
}

const crossingLats = [greatCircleCrossingLat, mercatorCrossingLat];

/**
 * Cuts a path of normalised longitudes into parts that end and begin on the 180th meridian. Between its points the
 * path follows great circles (0) or is straight on the Mercator map (1).
 */
export function splitPathAtAntimeridian(path: Path, interpolation: 0 | 1 = 1): Path[] {
  const getCrossingLat = crossingLats[interpolation];
  if (!getCrossingLat) throw new Error(`Unknown interpolation "${interpolation}"`);
  const parts: Path[] = path.length ? [[]] : [];
  path.forEach((position, index) => {
    const previous = path[index - 1];
    if (previous && Math.abs(position[1] - previous[1]) > 180) {
      const edge = previous[1] < 0 ? -180 : 180;
      const lat = getCrossingLat(previous, position);
      parts.at(-1)!.push([lat, edge]);
      parts.push([[lat, -edge]]);
    }
    parts.at(-1)!.push(position);
  });
  return parts;
}
