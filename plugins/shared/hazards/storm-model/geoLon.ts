export type Position = [lat: number, lon: number];
export type Path = Position[];

export const radians = Math.PI / 180;

export const stormPointLatLng = ({ lat, lon }: { lat: number; lon: number }): Position => [lat, lon];

/** From -180 up to, but without, 180. */
export const normalizeLon = (lon: number): number => lon - 360 * Math.floor((lon + 180) / 360);

export const normalizePath = (path: Path): Path => path.map(([lat, lon]) => [lat, normalizeLon(lon)]);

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

/** Where the step, as a straight line on the Mercator map, meets a meridian. */
function mercatorCrossingLat([fromLat, fromLon]: Position, [toLat, toLon]: Position, lon: number): number {
  const toHeight = (lat: number) => Math.asinh(Math.tan(lat * radians));
  const share = (lon - fromLon) / (unwrapLon(fromLon, toLon) - fromLon || 1);
  return Math.atan(Math.sinh((1 - share) * toHeight(fromLat) + share * toHeight(toLat))) / radians;
}

/** Cuts a path of normalised longitudes into parts that end and begin on the 180th meridian. */
export function splitPathAtAntimeridian(path: Path): Path[] {
  const parts: Path[] = path.length ? [[]] : [];
  path.forEach((position, index) => {
    const previous = path[index - 1];
    if (previous && Math.abs(position[1] - previous[1]) > 180) {
      const edge = previous[1] < 0 ? -180 : 180;
      const lat = mercatorCrossingLat(previous, position, edge);
      parts.at(-1)!.push([lat, edge]);
      parts.push([[lat, -edge]]);
    }
    parts.at(-1)!.push(position);
  });
  return parts;
}
