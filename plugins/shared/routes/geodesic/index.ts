export { GeodesicPolyline, type GeodesicOptions } from './GeodesicPolyline';
export { unwrapLongitudes } from './unwrapLongitudes';
export { followGeodesic, vincentyInverse, type Position } from './vincenty';
