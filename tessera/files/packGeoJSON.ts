/*
 * Parses GeoJSON text and walks the result in place, replacing the innermost position lists of
 * lines and polygons with flat Float64Arrays. The nesting above them stays, so a polygon becomes a
 * list with one array per ring. Points keep their plain coordinates.
 */
import type { GeoJSON } from 'geojson';

const lineTypes = ['LineString', 'MultiLineString', 'Polygon', 'MultiPolygon'];

const isPosition = (value: unknown): value is number[] =>
  Array.isArray(value) &&
  (value.length === 2 || value.length === 3) &&
  value.every((number) => typeof number === 'number');

/** Longitude, latitude and altitude (NaN without one) of each position. */
function packPositions(coordinates: unknown): unknown {
  if (!Array.isArray(coordinates)) return coordinates;
  // An empty list, or one holding anything but positions, stays a plain array whose elements are
  // tried one by one.
  if (!coordinates.length || !coordinates.every(isPosition)) return coordinates.map(packPositions);
  const packed = new Float64Array(3 * coordinates.length);
  // [[7, 46], [8, 47, 500]] becomes 7, 46, NaN, 8, 47, 500.
  coordinates.forEach(([lng, lat, altitude = NaN], index) => packed.set([lng!, lat!, altitude], 3 * index));
  return packed;
}

function packGeoJSON(object: GeoJSON | null | undefined): void {
  if (!object || typeof object !== 'object') return;
  if ('coordinates' in object && lineTypes.includes(object.type))
    object.coordinates = packPositions(object.coordinates) as never;
  if ('geometry' in object) packGeoJSON(object.geometry);
  const members = 'features' in object ? object.features : 'geometries' in object && object.geometries;
  if (Array.isArray(members)) members.forEach(packGeoJSON);
}

/** Lists of positions become numbers, which a page takes over from a worker at once. */
export function parsePackedGeoJSON(text: string): GeoJSON {
  const object = JSON.parse(text) as GeoJSON;
  packGeoJSON(object);
  return object;
}
