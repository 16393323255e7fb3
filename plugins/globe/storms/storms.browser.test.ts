/*
 * Tests storms in a real browser by reading drawn pixels, comparing directions and asking the
 * layer what lies under a point. Storms and the selection reach the layer as broadcasts. The steps
 * of the last test build on each other: data, selection, movement and removal change the same
 * layer, so their order matters.
 */
import { broadcast, store, type StormRecord } from '@kovraCore';
import { vec3 } from 'gl-matrix';
import { expect, onTestFinished, test } from 'vitest';
import { placeToDir } from '../engine/GlobeUtils';
import { createTestRenderer, readPixel } from '../engine/testRenderer';
import { LatLonLines } from '../lines/lineMeshes';
import { TransparentLineRenderer } from '../lines/TransparentLineRenderer';
import { StormLayer } from './StormLayer';
import { getSymbolAxes } from './StormPainter';
import { createNamePicture, widestName } from './stormTexts';

const dayMs = 86_400_000;

/** A storm of category 1 that goes east along a parallel, 4° a day, and is at 180° now. */
function createStorm(id: string, lat: number): StormRecord {
  // Counted from the timestamp in the store. The longitude wraps: day -1 gives 176, day 0 gives
  // -180 and day 1 gives -176, so the track crosses the date line. Only points ahead have a
  // radius.
  const getPoint = (days: number) => {
    const ts = store.get('timestamp') + days * dayMs;
    return {
      ts,
      lat,
      lon: ((4 * days + 360) % 360) - 180,
      speed: 35,
      pressure: 98000,
      type: 2,
      radius: days > 0 ? 100 * days : null,
    };
  };
  return {
    id,
    title: id,
    forecast: { one: [2, 1].map(getPoint) },
    history: [0, -1].map(getPoint),
  } as unknown as StormRecord;
}

test('a track is equally transparent where it bends, doubles back and crosses itself', () => {
  const { renderer, lookAt, draw } = createTestRenderer();
  const path = [
    [0, -8],
    [0, 0],
    [0, 5],
    [5, 0],
    [-5, 0],
    [0, 0],
  ] as const;
  const lines = new LatLonLines(renderer, [{ path, style: { width: 4, color: [255, 255, 255, 128] } }]);
  lookAt(0, 0, 1000);
  const pixels = draw(() => new TransparentLineRenderer(renderer).drawLines(lines, 1));
  // The crossing in the middle, a plain stretch of the line, and a pixel just beside it. White at
  // alpha 128 gives 128 over black; painted twice, it would give about 192. A precision of -0.5
  // allows a difference of about 1.6.
  expect([
    readPixel(pixels, 100, 100)[0],
    readPixel(pixels, 60, 100)[0],
    readPixel(pixels, 60, 105)[0],
  ]).toEqual([expect.closeTo(128, -0.5), expect.closeTo(128, -0.5), 0]);
  // The same for the whole picture, leaving out the alpha bytes.
  expect(pixels.filter((byte, index) => index % 4 < 3 && byte > 129)).toHaveLength(0);
});

test.each([
  [20, 1],
  [-20, -1],
])('at latitude %d the symbol turns, and is mirrored, by the sense %d', (lat, sense) => {
  const place = { lat, lon: 60 };
  // Half a second turns the symbol by 0.4 radians, far less than half a turn, so the sense of the
  // turn is unambiguous.
  const [[right, up], [later]] = [getSymbolAxes(place, 1, 0), getSymbolAxes(place, 1, 500)];
  // Positive if b lies counterclockwise from a, seen from outside the globe: their cross product
  // then points outwards.
  const getSense = (a: vec3, b: vec3) => Math.sign(vec3.dot(vec3.cross([0, 0, 0], a, b), placeToDir(place)));
  expect([getSense(right, later), getSense(right, up)]).toEqual([sense, sense]);
});

test('storms are hit by their icons; the selected one has its cone across 180° and tooltips that wait for rest', () => {
  const { renderer, lookAt, draw, hurry } = createTestRenderer(400);
  const layer = new StormLayer(renderer);
  onTestFinished(() => layer.release());
  // It has no points at all, and comes in the same message as the sound storms.
  const broken = { ...createStorm('broken', 0), forecast: {}, history: [] };
  broadcast.emit('hurricanesData', {
    broken,
    north: createStorm('north', 15),
    south: createStorm('south', -15),
  });
  hurry();
  lookAt(15, 180, 2000);
  const toScreen = (lat: number, lon: number) =>
    renderer.control.globeCoordsToScreen(placeToDir({ lat, lon }));
  const findBelow = (lon: number, pixels: number) => {
    const [x, y] = toScreen(15, lon);
    return layer.findStormAt(renderer.control.screenCoordsToGlobe([x, y + pixels])!);
  };
  const getCone = () => {
    // Beside the track and beyond 180°, about 1.6 days ahead.
    const [x, y] = toScreen(15.7, -173.5);
    return readPixel(
      draw(() => layer.render()),
      x,
      y,
    );
  };
  // The icon is hit 15 pixels below its middle but not 17. At -172°, two days ahead, nothing is
  // hit as long as no storm is selected.
  expect([findBelow(180, 15), findBelow(180, 17), findBelow(-172, 0)]).toEqual([
    'north',
    undefined,
    undefined,
  ]);
  expect(getCone()).toEqual([0, 0, 0]);

  // Without labels neither connectors nor tooltips are drawn, so they can't cover the pixel that
  // is read.
  store.set('promoControls', { ...store.get('promoControls'), showHtLabels: false });
  broadcast.emit('hurricanesSelection', 'north', null);
  // The cone is half transparent over black, hence half of each byte.
  expect(getCone()).toEqual([157, 133, 118].map((byte) => expect.closeTo(byte / 2, -0.5)));
  store.set('promoControls', { ...store.get('promoControls'), showHtLabels: true });
  // Once the storm is selected, its forecast point two days ahead can be hit too.
  expect([findBelow(-172, 14), findBelow(-172, 16)]).toEqual(['north', undefined]);

  const getLayout = (isMoving: boolean, globeSize: number) => {
    renderer.isMoving = isMoving;
    lookAt(15, 180, globeSize);
    draw(() => layer.render());
    return JSON.stringify(layer.selected!.track!.points.map(({ offset }) => offset));
  };
  const first = getLayout(false, 2000);
  // While the globe moves, the offsets stay as they were at size 2000, even at 450. Only at rest
  // are they worked out for the new size.
  expect([getLayout(true, 900), getLayout(true, 450)]).toEqual([first, first]);
  expect(getLayout(false, 450)).not.toBe(first);

  broadcast.emit('hurricanesData', null);
  draw(() => layer.render());
  expect(renderer.glo.buffers, 'only the unit square is left').toHaveLength(1);
  // These 160 letters are first cut to 100, then to the widest name. The lower bound shows that
  // not too much is dropped.
  const [width] = createNamePicture('Long'.repeat(40)).measure(
    document.createElement('canvas').getContext('2d')!,
  );
  expect(width).toSatisfy((width: number) => width > 100 && width <= widestName);
});
