import { latLng, type LatLng, type LatLngForm } from '../geometry/LatLng';
import { formatNum } from '../base/text';
import { isLatLngArrayFlat, type LatLngsForm } from '../vectors/latLngLists';
import type { FacadeLayer } from '../base/FacadeLayer';
import type { Feature, GeoJSON, Geometry, Point, Position } from 'geojson';

/** Count of decimals of written coordinates; false writes them in full. */
export type Precision = number | false;

type Positions = (Position | Positions)[];
type DescribedLayer = FacadeLayer & { feature?: GeoJSON };

export function toPosition(place: LatLngForm, precision?: Precision): Position {
  const { lat, lng, alt } = latLng(place);
  const position = [formatNum(lng, precision), formatNum(lat, precision)];
  if (alt !== undefined) position.push(formatNum(alt, precision));
  return position;
}

/** Nested as the given lists are. `closed` repeats the first position of every flat list at its end. */
export function toPositions(latlngs: LatLngsForm, closed: boolean, precision?: Precision): Positions {
  if (!isLatLngArrayFlat(latlngs)) {
    return latlngs.map((list) => toPositions(list as LatLngsForm, closed, precision));
  }
  const positions = latlngs.map((place) => toPosition(place, precision));
  if (closed && positions[0]) positions.push([...positions[0]]);
  return positions;
}

export function wrapAsFeature(object: GeoJSON): GeoJSON {
  if (object.type === 'Feature' || object.type === 'FeatureCollection') return object;
  return { type: 'Feature', properties: {}, geometry: object };
}

/** The feature that the layer was made from, else a new one, with the geometry that the layer has now. */
export function describeLayer(layer: DescribedLayer, geometry: object): Feature {
  return { ...(layer.feature ?? { type: 'Feature', properties: {} }), geometry } as Feature;
}

export function describePoint(
  layer: DescribedLayer & { getLatLng(): LatLng | undefined },
  precision?: Precision,
): Feature<Point> {
  const coordinates = toPosition(layer.getLatLng() as LatLng, precision);
  return describeLayer(layer, { type: 'Point', coordinates }) as Feature<Point>;
}

function listFeatures(object: GeoJSON): Feature[] {
  const wrapped = wrapAsFeature(object);
  return wrapped.type === 'FeatureCollection' ? wrapped.features : [wrapped as Feature];
}

function listGeometries(feature: Feature): Geometry[] {
  const { geometry } = feature;
  return geometry.type === 'GeometryCollection' ? geometry.geometries : [geometry];
}

/** Members go into the kind of geometry that the group was made from, else into a feature collection. */
export function describeGroup(
  group: DescribedLayer & { getLayers(): FacadeLayer[] },
  precision?: Precision,
): GeoJSON {
  const features = group.getLayers().flatMap((layer) => listFeatures(layer.toGeoJSON(precision)));
  const type = group.feature?.type === 'Feature' ? group.feature.geometry?.type : undefined;
  if (type === 'MultiPoint') {
    const points = features.filter(({ geometry }) => geometry.type === 'Point') as Feature<Point>[];
    const coordinates = points.map(({ geometry }) => geometry.coordinates);
    return describeLayer(group, { type, coordinates });
  }
  if (type === 'GeometryCollection') {
    return describeLayer(group, { type, geometries: features.flatMap(listGeometries) });
  }
  return { type: 'FeatureCollection', features };
}
