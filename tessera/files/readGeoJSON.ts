import { LatLng } from '../geometry/LatLng';
import { Marker, type MarkerOptions } from '../markers/Marker';
import { FeatureGroup } from '../overlays/FeatureGroup';
import { Polygon } from '../vectors/Polygon';
import { Polyline, type PolylineOptions } from '../vectors/Polyline';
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

/** As deep as the data: a line string gives a flat list, a polygon a list of lists. */
function toLatLngs(positions: readonly unknown[], convert: Convert): LatLngs {
  const isNested = positions.some((element) => Array.isArray((element as unknown[] | null)?.[0]));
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
