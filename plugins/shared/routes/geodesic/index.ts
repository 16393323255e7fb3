export { GeodesicPolyline, type GeodesicOptions } from './GeodesicPolyline';
export { vincentyInverse, type Position } from './vincenty';
