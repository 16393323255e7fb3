/** Shifts longitudes by whole turns, so that a track runs on across the 180th meridian. */
export function unwrapLongitudes<Point extends { lon: number }>(points: readonly Point[]): Point[] {
  let last = points[0]?.lon ?? 0;
  return points.map((point) => {
    last = point.lon + 360 * Math.round((last - point.lon) / 360);
    return { ...point, lon: last };
  });
}
