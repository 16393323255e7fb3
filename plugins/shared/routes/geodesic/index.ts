export { GeodesicPolyline, type GeodesicOptions } from './GeodesicPolyline';
export { unwrapLongitudes } from './unwrapLongitudes';
export { vincentyInverse, type Position } from './vincenty';
