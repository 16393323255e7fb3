import { broadcast, topMessage, trans, type LatLon } from '@kovraCore';
import { mapCondensed, parseLongXML } from '@tessera';
import { mostWaypoints, simplifyWaypoints } from '../../shared/routes/simplify-waypoints/index';
import { readText } from '../../shared/ui/read-user-file/index';

const findAll = (parent: Document | Element, name: string) => [...parent.getElementsByTagNameNS('*', name)];

const readDegrees = (point: Element, name: string) => Number(point.getAttribute(name)?.trim() || NaN);

/** The first route of two places or more, else the first such segment of a track. */
export function parseGpxRoutePoints(gpx: Document): LatLon[] {
  for (const [lineName, pointName] of [
    ['rte', 'rtept'],
    ['trkseg', 'trkpt'],
  ] as const) {
    for (const line of findAll(gpx, lineName)) {
      const points = findAll(line, pointName)
        .flatMap(
          (point) =>
            mapCondensed(point, (lat, lon) => ({ lat, lon })) ?? [
              { lat: readDegrees(point, 'lat'), lon: readDegrees(point, 'lon') },
            ],
        )
        // Many programs count on where a route crosses the 180th meridian.
        .filter(({ lat, lon }) => Math.abs(lat) <= 90 && Math.abs(lon) <= 360);
      if (points.length > 1) return points;
    }
  }
  return [];
}

async function readPoints(text: string, signal?: AbortSignal): Promise<LatLon[]> {
  try {
    return parseGpxRoutePoints(await parseLongXML(text, 'GPX', signal));
  } catch {
    return [];
  }
}

const leastClimbM = 30;

/** Whether the heights in a file tell of a way over land: those of a boat hardly change. */
export function isOverLand(text: string): boolean {
  let [lowest, highest] = [Infinity, -Infinity];
  for (const [, height] of text.matchAll(/<(?:\w+:)?ele>\s*(-?[\d.]+)/g)) {
    lowest = Math.min(lowest, Number(height));
    highest = Math.max(highest, Number(height));
    if (highest - lowest > leastClimbM) return true;
  }
  return false;
}

/** At most 100 waypoints. Where the text holds no route, the user is told so and the list is empty. */
export async function readGpxWaypoints(text: string, signal?: AbortSignal): Promise<LatLon[]> {
  const points = await readPoints(text, signal);
  if (!points.length && !signal?.aborted) {
    void topMessage.displayTopMessage({
      html: trans.t.RPLANNER_NO_ROUTE_IN_FILE,
      type: 'warning',
      timeout: 5000,
    });
  }
  return points.length > mostWaypoints ? simplifyWaypoints(points) : points;
}

/** Opens the route of the first file that holds one. */
export async function importGpxFiles(files: Iterable<File>): Promise<void> {
  const texts = await Promise.all([...files].map((file) => readText(file).catch(() => '')));
  while (texts.length > 1 && !(await readPoints(texts[0]!)).length) texts.shift();
  const [content] = texts;
  if (content !== undefined) broadcast.emit('rqstOpen', 'rplanner', { import: true, content });
}
