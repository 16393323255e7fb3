import { LatLng } from '../geometry/LatLng';
import { Marker, type MarkerOptions } from '../markers/Marker';
import { FeatureGroup } from '../overlays/FeatureGroup';
import { Polygon } from '../vectors/Polygon';
import { Polyline, type PolylineOptions } from '../vectors/Polyline';
import { minLongLength } from './longFiles';
import { readLongFile } from './readLongFile';
import type { FacadeLayer } from '../base/FacadeLayer';
import type { LatLngs } from '../vectors/latLngLists';
import type { GeoJSON, Geometry, Position } from 'geojson';

export interface ReadingOptions extends Partial<PolylineOptions> {
  /** Makes the layer of a point; without it, points become markers. */
  pointToLayer?: (object: GeoJSON, latlng: LatLng) => FacadeLayer;
  coordsToLatLng?: (position: Position) => LatLng;
  /** Gives the default markers the options too. */
  markersInheritOptions?: boolean;
}

type Convert = (position: Position) => LatLng;

function toLatLng([lng, lat, alt]: Position): LatLng {
  return new LatLng(lat as number, lng as number, alt);
}

/** Some programs write a missing place as one without coordinates, or with null for each, which is not 0°. */
const isPlace = (position: unknown): position is Position =>
  Array.isArray(position) && position[0] != null && position[1] != null;

/** Of `parseLongGeoJSON`: longitude, latitude and altitude (NaN without one) of each position. */
function unpack(packed: Float64Array, convert: Convert): LatLng[] {
  return Array.from({ length: packed.length / 3 }, (_, index) => {
    const [lng, lat, altitude] = [packed[3 * index]!, packed[3 * index + 1]!, packed[3 * index + 2]!];
    return convert(Number.isNaN(altitude) ? [lng, lat] : [lng, lat, altitude]);
  });
}

const isPacked = (value: unknown) => value instanceof Float64Array;

/** As deep as the data: a line string gives a flat list, a polygon a list of lists. */
function toLatLngs(positions: readonly unknown[] | Float64Array, convert: Convert): LatLngs {
  if (positions instanceof Float64Array) return unpack(positions, convert);
  const isNested = positions.some((element) => {
    const first = (element as unknown[] | null)?.[0];
    return isPacked(element) || isPacked(first) || Array.isArray(first);
  });
  return isNested
    ? (positions.map((element) => toLatLngs(element as unknown[], convert)) as LatLngs)
    : positions.filter(isPlace).map((position) => convert(position));
}

/** The layer that shows a feature or geometry, or null when there is nothing to show. */
export function featureToLayer(object: GeoJSON, options: ReadingOptions = {}): FacadeLayer | null {
  const geometry = (object.type === 'Feature' ? object.geometry : object) as GeoJSON | null;
  if (!geometry) return null;
  const convert = options.coordsToLatLng ?? toLatLng;
  const pointToLayer = (position: Position): FacadeLayer => {
    const latlng = convert(position);
    if (options.pointToLayer) return options.pointToLayer(object, latlng);
    return new Marker(latlng, options.markersInheritOptions ? (options as Partial<MarkerOptions>) : null);
  };
  const group = (members: GeoJSON[]) =>
    new FeatureGroup(
      members.map((member) => featureToLayer(member, options)).filter((layer) => layer !== null),
    );

  switch (geometry.type) {
    case 'Point':
      return isPlace(geometry.coordinates) ? pointToLayer(geometry.coordinates) : null;
    case 'MultiPoint':
      return new FeatureGroup(geometry.coordinates.filter(isPlace).map(pointToLayer));
    case 'LineString':
    case 'MultiLineString':
      return new Polyline(toLatLngs(geometry.coordinates, convert), options);
    case 'Polygon':
    case 'MultiPolygon':
      return new Polygon(toLatLngs(geometry.coordinates, convert), options);
    case 'GeometryCollection':
      return group(
        geometry.geometries.map((member: Geometry) => ({
          type: 'Feature',
          properties: {},
          geometry: member,
        })),
      );
    case 'FeatureCollection':
      return group(geometry.features);
    default:
      throw new Error('Invalid GeoJSON object.');
  }
}

/** Reads GeoJSON for a `GeoJSON` layer, without holding up the page for a long file. */
export async function parseLongGeoJSON(text: string, signal?: AbortSignal): Promise<GeoJSON> {
  return text.length < minLongLength ? JSON.parse(text) : readLongFile('geojson', text, signal);
}
