export function measureDistanceKm(lat1: number, lon1: number, lat2: number, lon2: number): number {
  const radians = Math.PI / 180;
  const across =
    Math.sin(((lon2 - lon1) * radians) / 2) ** 2 * Math.cos(lat1 * radians) * Math.cos(lat2 * radians);
  return 12742 * Math.asin(Math.sqrt(Math.min(1, Math.sin(((lat2 - lat1) * radians) / 2) ** 2 + across)));
}

/** A place in the projection of the map tiles, as shares of the world's width. */
export function projectPlace(lat: number, lon: number): [x: number, y: number] {
  const sine = Math.sin((Math.min(Math.max(lat, -85), 85) * Math.PI) / 180);
  return [lon / 360 + 0.5, 0.5 - Math.log((1 + sine) / (1 - sine)) / (4 * Math.PI)];
}

/** The area of a map tile, with a strip around it as wide as a share of the tile. */
export function findTileArea({ z, x, y }: { z: number; x: number; y: number }, margin = 0) {
  const count = 2 ** z;
  const toLat = (row: number) => (Math.atan(Math.sinh(Math.PI * (1 - (2 * row) / count))) * 180) / Math.PI;
  const toLon = (column: number) => (column / count) * 360 - 180;
  return {
    north: toLat(y - margin),
    south: toLat(y + 1 + margin),
    west: toLon(x - margin),
    east: toLon(x + 1 + margin),
  };
}
