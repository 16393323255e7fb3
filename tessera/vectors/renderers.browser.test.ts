/*
 * Checks the SVG and canvas renderers on a map in a real browser: where shapes land, how they are
 * cut and styled, and which layer hears a pointer. Every test gets a fresh map in the shared `map`
 * variable, which is removed afterwards. `at` turns pixels of the current view into positions, and
 * `press` sends an event to the element found at such a pixel. The expected numbers rest on a view
 * of 400 by 300 pixels.
 */
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { canvas, circle, circleMarker, polygon, polyline, svg, type TesseraMap } from '../index';
import { showTestMap } from '../testMap';
import type { Path } from './Path';
import type { VectorRenderer } from './VectorRenderer';

let map: TesseraMap;
beforeEach(() => (map = showTestMap()));
afterEach(() => map.remove());

/**
 * Reads the view at the moment of the call, so the same pixel means another position once the map
 * has moved.
 */
const at = (x: number, y: number) => map.containerPointToLatLng([x, y]);
const getData = (path: Path) => path._path?.getAttribute('d');

/** A real pointer event on whatever is there. */
function press(type: string, x: number, y: number): void {
  // This takes viewport coordinates, while the tests pass container ones; the two agree as long as
  // the map sits in the viewport's top left corner. Listeners run during the dispatch, so results
  // can be read right after it.
  const target = document.elementFromPoint(x, y);
  target?.dispatchEvent(new MouseEvent(type, { bubbles: true, cancelable: true, clientX: x, clientY: y }));
}

test('the drawn area reaches beyond the view on every side', () => {
  const renderer = svg().addTo(map);
  // A padding of 0.1 adds 40 pixels left and right and 30 above and below, which makes 480 by 360
  // in all.
  expect(renderer._bounds).toMatchObject({ min: { x: -40, y: -30 }, max: { x: 440, y: 330 } });
  expect(renderer._container?.getAttribute('viewBox')).toBe('-40 -30 480 360');
  expect(renderer._container?.style.width).toBe('480px');
});

test.each([{ make: svg }, { make: canvas }])(
  'shapes stay on their places when the camera moves',
  ({ make }) => {
    const renderer: VectorRenderer = make();
    const line = polyline([at(190, 140), at(220, 170)], { renderer }).addTo(map);
    const corner = line.getBounds().getNorthWest();
    const expectInPlace = () => {
      const onScreen = map.latLngToContainerPoint(corner);
      // Data is in layer points, and `_bounds.min` is the layer point at the container's corner.
      // The difference is thus the place inside the container, whose own box already includes its
      // transform.
      const drawn = line._parts[0]![0]!.subtract(renderer._bounds!.min);
      const box = renderer._container!.getBoundingClientRect();
      // The container is placed on whole pixels, so a deviation of about one pixel is allowed.
      expect(Math.abs(box.left + drawn.x - onScreen.x)).toBeLessThan(1.01);
      expect(Math.abs(box.top + drawn.y - onScreen.y)).toBeLessThan(1.01);
    };
    expectInPlace();
    map.panBy([33, -21]);
    expectInPlace();
    // At a fractional zoom the scale is not a power of two, which whole zooms alone would not
    // cover.
    map.setZoom(5.4);
    expectInPlace();
    map.setZoom(7);
    expectInPlace();
  },
);

test('a line that leaves the drawn area comes back as a second part', () => {
  // The middle point is far above the drawn area, whose top is at -30. The line is cut there on
  // its way up and again on its way down, which leaves two parts.
  const line = polyline([at(100, 100), at(100, -900), at(200, 100)]).addTo(map);
  expect(line._parts).toHaveLength(2);
  expect(line._parts[0]!.at(-1)!.y).toBe(-30);
  expect(line._parts[1]![0]!.y).toBe(-30);
  line.setLatLngs([]);
  expect(getData(line)).toBe('M0 0');
});

test('a track of 50,000 points is drawn with few of them, and once for a whole pan', async () => {
  // Waves of one degree around latitude 50, spread over two degrees of longitude, with a jitter of
  // 0.0002 degrees. Once the track is fitted to the view, that jitter is far below a pixel, so
  // most points add nothing visible.
  const track = Array.from({ length: 50_000 }, (_, index) => [
    50 + Math.sin(index / 900) + Math.sin(index) / 5000,
    15 + index / 25_000,
  ]);
  const line = polyline(track as [number, number][]).addTo(map);
  map.fitBounds(line.getBounds());
  expect(line._parts.flat().length).toBeLessThan(2000);
  let drawings = 0;
  let moves = 0;
  // Observing begins after the fit, so the first drawing is not counted. Changes made in one go
  // arrive as one callback.
  new MutationObserver(() => drawings++).observe(line._path!, { attributeFilter: ['d'] });
  map.on('move', () => moves++);
  map.panBy([50, 20], { animate: true, duration: 300 });
  await new Promise((resolve) => map.once('moveend', resolve));
  // The observer reports in a microtask; this lets the report of the last drawing arrive before
  // the count is read.
  await Promise.resolve();
  // Shows that the pan really went through intermediate steps, without which a single drawing
  // would prove nothing.
  expect(moves).toBeGreaterThan(0);
  expect(drawings).toBe(1);
});

test('SVG data and styles', () => {
  const area = polygon([at(10, 20), at(300, 40), at(60, 200)], { className: 'one two' }).addTo(map);
  // Puts known points in place of the clipped ones, so the text can be compared exactly.
  // `_updatePath` draws what is in `_parts` and does not cut anew.
  area._parts = [[{ x: 10, y: 20 } as never, { x: 30, y: 40 } as never]];
  area._updatePath();
  expect(getData(area)).toBe('M10 20L30 40z');
  expect(area._path?.getAttribute('class')).toBe('one two');
  expect(area._path?.getAttribute('fill')).toBe('#3388ff');

  // The dash is given while the stroke is off, and has to show up once the stroke is back.
  area.setStyle({ stroke: false, fillColor: 'red', dashArray: [5, 10] });
  expect(area._path?.getAttribute('stroke')).toBe('none');
  expect(area._path?.getAttribute('fill')).toBe('red');
  area.setStyle({ stroke: true });
  expect(area._path?.getAttribute('stroke-dasharray')).toBe('5,10');

  const dot = circleMarker(at(100, 50)).addTo(map);
  // Going from a pixel to a position and back leaves fractions, which would spoil the exact
  // comparison.
  dot._point = dot._point.round();
  dot._updatePath();
  expect(getData(dot)).toBe('M90,50a10,10 0 1,0 20,0 a10,10 0 1,0 -20,0 ');
  // Even a radius of 0 is drawn as a dot with a radius of 1.
  expect(getData(dot.setRadius(0))).toMatch(/a1,1 .*a1,1 /);
});

// At zoom 10 the world is 256 * 1024 pixels wide for about 40,000 km, or some 153 m a pixel, so
// 1000 m are 6.55. Five more zooms multiply that by 32, which gives 209.6. At latitude 60 the
// Mercator projection stretches lengths by 1 / cos 60° = 2, which gives 13.1.
test.each([
  { lat: 0, zoom: 10, pixels: 6.55 },
  { lat: 0, zoom: 15, pixels: 209.6 },
  { lat: 60, zoom: 10, pixels: 13.1 },
])('a circle of 1000 m at latitude $lat and zoom $zoom', ({ lat, zoom, pixels }) => {
  map.setView([lat, 0], zoom);
  const round = circle([lat, 0], 1000).addTo(map);
  expect(round._radius).toBeCloseTo(pixels, 1);
  expect(round._radiusY).toBeCloseTo(pixels, 1);
  // A change of style must leave the radius in metres alone.
  round.setStyle({ color: 'red' });
  expect(round.getRadius()).toBe(1000);
  // 1000 m are about 0.009 degrees of latitude, so a point 0.008 away is still inside.
  expect(round.getBounds().contains([lat + 0.008, 0])).toBe(true);
});

test('the canvas gives pointer events to the topmost interactive path, and to the map', () => {
  const renderer = canvas();
  const clicked: string[] = [];
  const add = (name: string, interactive = true) =>
    polygon([at(50, 50), at(150, 50), at(150, 150), at(50, 150)], { renderer, interactive })
      .on('click', () => clicked.push(name))
      .addTo(map);
  add('below');
  const above = add('above');
  // Added last, it lies over the other two, but must let the click through because it is not
  // interactive.
  add('silent', false);
  map.on('click', () => clicked.push('map'));
  press('click', 100, 100);
  // `splice(0)` empties the list while reading it, so each check sees the clicks since the one
  // before.
  expect(clicked.splice(0)).toEqual(['above', 'map']);
  above.bringToBack();
  press('click', 100, 100);
  expect(clicked.splice(0)).toEqual(['below', 'map']);
  press('click', 300, 250);
  expect(clicked).toEqual(['map']);
});

test('hovering a canvas path tests at most every 32 ms', async () => {
  const renderer = canvas();
  const seen: string[] = [];
  const dot = circleMarker(at(100, 100), { renderer, interactive: true }).addTo(map);
  dot.on('mouseover mouseout', ({ type }) => seen.push(type));
  press('mousemove', 100, 100);
  // Comes within 32 ms of the first move and is not tested, so leaving the dot goes unnoticed for
  // now.
  press('mousemove', 300, 100);
  expect(seen).toEqual(['mouseover']);
  await new Promise((resolve) => setTimeout(resolve, 50));
  press('mousemove', 300, 100);
  expect(seen).toEqual(['mouseover', 'mouseout']);
});

test('an SVG path answers a click alone', () => {
  const seen: string[] = [];
  const line = polyline([at(0, 100), at(400, 100)], { interactive: true, weight: 10 }).addTo(map);
  line.on('click', () => seen.push('line'));
  map.on('click', () => seen.push('map'));
  // The line's handler stops the event at its element, so unlike a click on a canvas path this one
  // does not reach the map.
  press('click', 200, 100);
  expect(seen).toEqual(['line']);
});

test('a finger may miss a thin line by a few pixels', async () => {
  await page.viewport(400, 600);
  // Emulated touch would leave the browser's page, and the tests after this one, without a mouse.
  const isCoarse = vi.spyOn(MediaQueryList.prototype, 'matches', 'get').mockReturnValue(true);
  try {
    const seen: string[] = [];
    const line = polyline([at(0, 100), at(400, 100)], { interactive: true, weight: 2 }).addTo(map);
    circleMarker(at(200, 106), { interactive: true, radius: 3 })
      .on('click', () => seen.push('dot'))
      .addTo(map);
    line.on('click', () => seen.push('line'));
    map.on('click', () => seen.push('map'));
    // The double is 20 wide and reaches from 90 to 110, so 108 hits the line although its 2
    // visible pixels end at 101. At 106 the dot lies above the double and wins, and 115 is past
    // both.
    for (const [x, y] of [[100, 108], [200, 106], [300, 115]] as const) press('click', x, y); // prettier-ignore
    expect(seen).toEqual(['line', 'dot', 'map']);
    line.remove();
    // The same spot now belongs to the map, which shows that the double went away with its line.
    press('click', 100, 108);
    expect(seen.at(-1)).toBe('map');
  } finally {
    isCoarse.mockRestore();
  }
});

test('centres and hits of lines and areas', () => {
  // Without a map there is no zoom at which to find the centre, so asking for it throws.
  const line = polyline([[0, 0], [0, 10]], { renderer: canvas() }); // prettier-ignore
  expect(() => line.getCenter()).toThrow('needs a map');
  expect(line.addTo(map).getCenter()).toMatchObject({ lat: expect.closeTo(0), lng: expect.closeTo(5) });
  const square = polygon([[0, 0], [0, 1], [1, 1], [1, 0]]).addTo(map); // prettier-ignore
  expect(square.getCenter().equals([0.5, 0.5], 0.001)).toBe(true);

  const outer = [at(100, 100), at(200, 100), at(200, 200), at(100, 200)];
  const hole = [at(140, 140), at(160, 140), at(160, 160), at(140, 160)];
  const ring = polygon([outer, hole], { renderer: canvas() }).addTo(map);
  const isHit = (x: number, y: number) => ring._containsPoint(map.containerPointToLayerPoint([x, y]));
  // In the area, in the hole, in the hole but 1 pixel from its edge, 1.4 pixels outside the ring,
  // and 3 pixels outside. The stroke counts as part of the shape, so the third and fourth are
  // hits.
  expect([isHit(120, 120), isHit(150, 150), isHit(150, 141), isHit(98.6, 150), isHit(97, 150)]).toEqual([
    ...[true, false, true, true, false],
  ]);
  // A weight of 10 reaches 5 pixels to each side, so a point 4 pixels outside is hit.
  ring.setStyle({ weight: 10 });
  expect(isHit(96, 150)).toBe(true);

  const lines = polyline([[[0, 0]], [[5, 5]]]); // prettier-ignore
  expect(lines.addLatLng([1, 1]).getLatLngs()[0]).toHaveLength(2);
});

describe('Canvas pixels', () => {
  // The bitmap begins at `_bounds.min` and may hold more than one pixel per layer point, hence the
  // shift and the scale. An alpha above 0 means that something was painted.
  const isPainted = (renderer: ReturnType<typeof canvas>, x: number, y: number) => {
    const { min } = renderer._bounds!;
    const scale = renderer._ctxScale;
    const [pixelX, pixelY] = [(x - min.x) * scale, (y - min.y) * scale];
    return renderer._ctx!.getImageData(pixelX, pixelY, 1, 1).data[3]! > 0;
  };

  test('a repaint clears what has moved away and keeps its neighbours', async () => {
    const renderer = canvas();
    const moving = circleMarker(at(100, 100), { renderer }).addTo(map);
    circleMarker(at(115, 100), { renderer }).addTo(map);
    // The first callback may run before the repaint of its own frame; by the second one that frame
    // is over.
    const paint = () => new Promise((resolve) => requestAnimationFrame(() => requestAnimationFrame(resolve)));
    await paint();
    expect(isPainted(renderer, 95, 100)).toBe(true);
    moving.setLatLng(at(300, 200));
    await paint();
    // The dots lie 15 apart and overlap. 95 belonged to the one that moved and must be clear,
    // while 115 is the centre of the neighbour and must survive the clearing.
    expect([95, 115].map((x) => isPainted(renderer, x, 100))).toEqual([false, true]);
    expect(isPainted(renderer, 300, 200)).toBe(true);
    moving.remove();
    await paint();
    expect(isPainted(renderer, 300, 200)).toBe(false);
  });
});
