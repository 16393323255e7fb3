/*
 * Draws the avalanche regions of the world's mountain ranges on the sandbox's own terrain. Each
 * range is a band along a curved crest, cut into a grid of cells. `locateInRange` maps grid
 * coordinates to positions, and `drawRegion` uses it for a cell's border as well as for the places
 * where heights are read. Cells that lie largely in water are dropped. Nothing is random, so the
 * same table and terrain give the same regions and ids at each call.
 */
import type { MultiPolygon, Polygon, Position } from 'geojson';
import { elevationAt, landShareAt } from '../world/terrain';
import { roundPosition, traceOutlines } from './outlines';

export interface AvalancheRegion {
  id: string;
  range: string;
  outline: Polygon;
  /** What lies above `threshold` metres. */
  highPart?: MultiPolygon;
  threshold: number;
  /** Its highest place, where its weather is judged. */
  summit: { lat: number; lon: number };
}

type Place = [lat: number, lon: number];

/** A range is a band along its crest, half as wide as `widthKm` to either side, cut into regions. */
type Range = [code: string, name: string, widthKm: number, along: number, across: number, crest: Place[]];

// prettier-ignore
const ranges: Range[] = [
  ['ALP', 'Alps', 150, 22, 4, [[44, 6.9], [45.3, 6.7], [46.2, 8], [46.6, 10.2], [47, 12.7], [47.3, 15.4]]],
  ['PYR', 'Pyrenees', 70, 7, 2, [[43, -1], [42.7, 0.7], [42.45, 2.6]]],
  ['TAT', 'Tatras', 50, 2, 1, [[49.15, 19.3], [49.2, 19.85], [49.15, 20.4]]],
  ['CAR', 'Southern Carpathians', 70, 5, 1, [[45.25, 22.4], [45.5, 24.2], [45.55, 26]]],
  ['SCA', 'Scandes', 130, 16, 2, [[59.4, 7.1], [61.6, 8.2], [63.6, 12.2], [66.2, 15], [68.7, 19.2]]],
  ['CAU', 'Caucasus', 110, 12, 2, [[43.8, 40.2], [43.1, 42.8], [42.4, 45.4], [41.2, 48]]],
  ['KAR', 'Karakoram', 150, 7, 2, [[36.8, 73], [36.1, 75.6], [34.9, 78]]],
  ['HIM', 'Himalaya', 130, 20, 2, [[33.4, 76], [30.9, 79.4], [28.9, 83.4], [28, 87.4], [28.1, 91.6]]],
  ['JAP', 'Japanese Alps', 60, 4, 2, [[35.3, 137.9], [36.1, 137.8], [36.8, 138]]],
  ['ROC', 'Canadian Rockies', 170, 12, 3, [[48.6, -114.2], [51.3, -117], [54, -120.6]]],
  ['COL', 'Colorado Rockies', 170, 7, 3, [[37.2, -107], [39, -106.5], [40.8, -106.1]]],
  ['CAS', 'Cascades', 90, 8, 2, [[43.6, -121.9], [46.4, -121.5], [49.2, -121]]],
  ['SIE', 'Sierra Nevada', 80, 7, 1, [[35.9, -118.3], [37.9, -119.3], [39.8, -120.6]]],
  ['AND', 'Central Andes', 110, 14, 2, [[-29, -69.7], [-33, -70], [-36.2, -70.5], [-39.6, -71.4]]],
  ['PAT', 'Patagonian Andes', 80, 10, 1, [[-41, -71.7], [-46, -72.6], [-50.8, -73.2]]],
  ['NZA', 'Southern Alps', 65, 8, 2, [[-45.2, 167.8], [-43.7, 170.1], [-42.1, 172.6]]],
];

/** Points along each edge of a region, and of the grid on which its heights are read. */
const detail = 14;
const kmPerDegree = 111.2;

/** The crest as a smooth curve, from share 0 to 1. */
function followCrest(crest: Place[], share: number): Place {
  // Counts in crest points. The index stays off both ends so that it has a neighbour on each side,
  // which needs a crest of at least three points. With six points, share 0 gives position 0, index
  // 1 and t = -1.
  const position = share * (crest.length - 1);
  const index = Math.min(Math.max(Math.round(position), 1), crest.length - 2);
  const t = position - index;
  const blend = (axis: 0 | 1) => {
    const [before, here, after] = [crest[index - 1]![axis], crest[index]![axis], crest[index + 1]![axis]];
    // Straight beyond the middles of the first and the last stretch, a parabola between them.
    const bent = Math.abs(t) < 0.5 ? (t * t + 0.25) / 2 : Math.abs(t) / 2;
    // At t = -1 this gives exactly the point before, and at t = 0.5 the middle between two points,
    // where the next index takes over without a kink. Inner crest points are rounded off, not
    // touched.
    return here + (t * (after - before)) / 2 + bent * (before - 2 * here + after);
  };
  return [blend(0), blend(1)];
}

/** Turns a place in a range, counted in regions along and across, into a position. Borders wind as valleys do. */
function locateInRange([, , widthKm, along, across, crest]: Range, u: number, v: number): Position {
  // The shift depends on nothing but the place in the grid, so neighbouring regions compute the
  // same border and leave no gap or overlap. It stays below 0.145 of a region.
  const wind = (a: number, b: number) =>
    0.11 * Math.sin(3.7 * a + 2.3 * b) + 0.035 * Math.sin(13 * a + 4.1 * b);
  const share = (u + wind(v, u)) / along;
  const [lat, lon] = followCrest(crest, share);
  // A tiny step ahead gives the crest's direction. Longitudes are scaled by `cosLat`, as their
  // degrees shrink towards the poles.
  const [nextLat, nextLon] = followCrest(crest, share + 0.001);
  const cosLat = Math.cos((lat * Math.PI) / 180);
  const heading = Math.atan2((nextLon - lon) * cosLat, nextLat - lat);
  // Narrows the band towards both ends, from its full width at the middle. The margins of 0.2 and
  // 0.4 keep the sine above zero for `u` from 0 to `along`, since a negative one would make the
  // root NaN.
  const taper = 0.6 + 0.4 * Math.sqrt(Math.sin((Math.PI * (u + 0.2)) / (along + 0.4)));
  // Degrees to the left of the crest as one follows it, negative to the right. Leaving out wind
  // and taper, `v` = 0 in a band 70 km wide gives -35 km, or about -0.31.
  const aside = (((v + wind(u + 1, v)) / across - 0.5) * widthKm * taper) / kmPerDegree;
  return roundPosition(lon - (aside * Math.cos(heading)) / cosLat, lat + aside * Math.sin(heading));
}

function drawRegion(range: Range, u: number, v: number): AvalancheRegion | undefined {
  const [code, name, , , across] = range;
  const locate = (x: number, y: number) => locateInRange(range, u + x / detail, v + y / detail);
  const places = Array.from({ length: detail ** 2 }, (_, i) =>
    locate((i % detail) + 0.5, Math.floor(i / detail) + 0.5),
  );
  // Drops the cell when more than a third of its 196 places, so 66 or more, are mainly water.
  if (places.filter(([lon, lat]) => landShareAt(lat!, lon!) < 0.5).length > places.length / 3)
    return undefined;

  const heights = places.map(([lon, lat]) => elevationAt(lat!, lon!));
  // About 60% of the places lie below the threshold: it is the height at index 117 of the 196
  // sorted ones, rounded to 100 m. `toSorted` copies, because `heights` must stay in the order of
  // `places` for the outline and the summit.
  const threshold =
    100 * Math.round(heights.toSorted((a, b) => a - b)[Math.floor(0.6 * heights.length)]! / 100);
  const high = traceOutlines(
    heights.map((height) => height - threshold),
    detail,
    locate,
  );
  const [lon, lat] = places[heights.indexOf(Math.max(...heights))]!;
  // Walks the cell's four edges in 57 points. `i` = 14, 28 and 42 give the corners (14, 0), (14,
  // 14) and (0, 14), and 56 returns to (0, 0), since a GeoJSON ring must end where it starts.
  const ring = Array.from({ length: 4 * detail + 1 }, (_, i) => {
    const rise = (from: number) => Math.min(Math.max(i - from * detail, 0), detail);
    return locate(rise(0) - rise(2), rise(1) - rise(3));
  });
  return {
    id: `${code}-${String(u * across + v + 1).padStart(2, '0')}`,
    range: name,
    outline: { type: 'Polygon', coordinates: [ring] },
    highPart: high.length ? { type: 'MultiPolygon', coordinates: high } : undefined,
    threshold,
    summit: { lat: lat!, lon: lon! },
  };
}

export function drawAvalancheRegions(): AvalancheRegion[] {
  return ranges.flatMap((range) => {
    const [, , , along, across] = range;
    // Counts across the range first, which matches the number in the ids. Dropped cells leave gaps
    // in the numbering, so the other regions keep theirs.
    const cells = Array.from({ length: along * across }, (_, i) =>
      drawRegion(range, Math.floor(i / across), i % across),
    );
    return cells.filter((region) => region !== undefined);
  });
}
