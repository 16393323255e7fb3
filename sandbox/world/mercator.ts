const radians = Math.PI / 180;

/** Latitude at a height on the square world map, from 0 at its north edge to 1 at its south edge. */
export const toLatitude = (y: number): number => Math.atan(Math.sinh(Math.PI * (1 - 2 * y))) / radians;

/** The reverse of `toLatitude`; beyond the edges of the map it stays on them. */
export const toMercatorY = (lat: number): number =>
  (1 - Math.asinh(Math.tan(Math.min(Math.max(lat, -85.05), 85.05) * radians)) / Math.PI) / 2;
