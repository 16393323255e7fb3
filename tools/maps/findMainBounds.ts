type Box = [south: number, west: number, north: number, east: number];

/** Smaller islands, and land that lies farther off, would only make the box hold more sea. */
const leastShareOfArea = 0.01;
const widestGapDegrees = 6.5;

function findBox(ring: number[][]): Box {
  const [lons, lats] = [ring.map(([lon]) => lon!), ring.map(([, lat]) => lat!)];
  return [Math.min(...lats), Math.min(...lons), Math.max(...lats), Math.max(...lons)];
}

const measureBox = ([south, west, north, east]: Box) =>
  (north - south) * (east - west) * Math.cos(((north + south) * Math.PI) / 360);

const measureGap = (first: Box, second: Box) =>
  Math.hypot(
    Math.max(first[0] - second[2], second[0] - first[2], 0),
    Math.max(first[1] - second[3], second[1] - first[3], 0),
  );

const join = (first: Box, second: Box) =>
  first.map((edge, i) => (i < 2 ? Math.min : Math.max)(edge, second[i]!)) as Box;

/** The box around the largest of some polygons and the islands that lead on from it. */
export function findMainBounds(polygons: number[][][][]): Box {
  const boxes = polygons
    .map(([outline]) => findBox(outline!))
    .sort((first, second) => measureBox(second) - measureBox(first));
  let main = boxes[0]!;
  const others = new Set(boxes.filter((box) => measureBox(box) >= leastShareOfArea * measureBox(main)));
  for (;;) {
    const next = [...others].find((box) => measureGap(box, main) < widestGapDegrees);
    if (!next) return main.map((edge) => Math.round(edge * 100) / 100) as Box;
    others.delete(next);
    main = join(main, next);
  }
}
