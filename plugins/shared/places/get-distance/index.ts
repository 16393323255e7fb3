interface Point {
  lat: number;
  lon: number;
}

const earthRadiusM = 6_371_000;
const toRadians = (degrees: number) => (degrees * Math.PI) / 180;
const haversine = (degrees: number) => Math.sin(toRadians(degrees) / 2) ** 2;

/** The shortest way between two points on a sphere of the Earth's mean radius, in metres. */
export function getDistance(from: Point, to: Point): number {
  const sum =
    haversine(to.lat - from.lat) +
    Math.cos(toRadians(from.lat)) * Math.cos(toRadians(to.lat)) * haversine(to.lon - from.lon);
  // Rounding can take the sum past 1 for opposite points.
  const share = Math.min(Math.max(sum, 0), 1);
  return 2 * earthRadiusM * Math.atan2(Math.sqrt(share), Math.sqrt(1 - share));
}
