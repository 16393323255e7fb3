import { describe, expect, test, vi } from 'vitest';
import { Bounds } from '../geometry/Bounds';
import { CanvasLayer } from './CanvasLayer';
import { CanvasTileLayer } from './CanvasTileLayer';
import { readPixels, showReadyMap, waitForFrame } from '../testMap';

const halfRed = [128, 0, 0, 128];
const green = [0, 255, 0, 255];
const nothing = [0, 0, 0, 0];

/** Half-transparent red on the left of the view, green on the right. */
class HalvesLayer extends CanvasLayer {
  declare drawings: number[];

  override _init(): void {
    this.drawings = [];
  }

  override _draw(zoom: number): void {
    this.drawings.push(zoom);
    const { width, height } = this._canvas;
    const context = this._canvas.getContext('2d')!;
    context.clearRect(0, 0, width, height);
    context.fillStyle = 'rgb(255 0 0 / 50%)';
    context.fillRect(0, 0, width / 2, height);
    context.fillStyle = 'rgb(0 255 0)';
    context.fillRect(width / 2, 0, width / 2, height);
  }
}

async function waitForDrawing(layer: CanvasLayer): Promise<void> {
  await vi.waitFor(() => expect(layer.lastRenderedArea).not.toBeNull());
  await waitForFrame(layer.map!);
}

describe.each([
  ['WebGL 2', false],
  ['WebGL 1', true],
])('with %s', (_, webGL1) => {
  test('the picture stands in the view and moves with the map until it is drawn again', async () => {
    const map = await showReadyMap({ webGL1 });
    const layer = new HalvesLayer().addTo(map);
    await waitForDrawing(layer);
    expect(
      await readPixels(map, [
        [10, 10],
        [195, 150],
        [205, 150],
        [390, 290],
      ]),
    ).toEqual([halfRed, halfRed, green, green]);

    const drawings = layer.drawings.length;
    map.engineMap.off('moveend', layer['_onMoveEnd']);
    map.panBy([100, 0]);
    expect(
      await readPixels(map, [
        [95, 150],
        [105, 150],
        [305, 150],
      ]),
    ).toEqual([halfRed, green, nothing]);
    expect(layer.drawings).toHaveLength(drawings);
  });

  test('tiles are put together, finer ones over coarser ones', async () => {
    const map = await showReadyMap({ webGL1, center: [0, 0], zoom: 1 });
    class ColourTiles extends CanvasTileLayer<string> {
      override _drawTile(
        ...[context, colour, , , x, y, width, height]: Parameters<CanvasTileLayer<string>['_drawTile']>
      ): void {
        context.fillStyle = colour;
        context.fillRect(x, y, width, height);
      }
    }
    const layer = new ColourTiles(null, ({ x, z }) =>
      x === 2 ** z / 2 ? 'rgb(0 255 0)' : 'rgb(255 0 0 / 50%)',
    );
    layer.addTo(map);
    await vi.waitFor(async () => {
      expect(
        await readPixels(map, [
          [190, 150],
          [210, 150],
        ]),
      ).toEqual([halfRed, green]);
    }, 10_000);
  });
});

test('outside of what a layer calls painted nothing is drawn, and the rest keeps its place', async () => {
  const map = await showReadyMap();
  const layer = new HalvesLayer().addTo(map);
  layer._painted = [new Bounds([100, 50], [300, 150]), new Bounds([150, 150], [300, 250])];
  await waitForDrawing(layer);
  const places: [number, number][] = [
    [95, 149],
    [105, 149],
    [105, 151],
    [195, 55],
    [205, 245],
    [205, 255],
    [305, 150],
  ];
  const expected = [nothing, halfRed, nothing, halfRed, green, nothing, nothing];
  expect(await readPixels(map, places)).toEqual(expected);
});

test('a layer is drawn below the zoom after its last one', async () => {
  const map = await showReadyMap({ zoom: 11.9 });
  const layer = new HalvesLayer({ minZoom: 2, maxZoom: 11, opacity: 0.5 }).addTo(map);
  await waitForDrawing(layer);
  expect(await readPixels(map, [[300, 150]])).toEqual([[0, 128, 0, 128]]);
  map.setZoom(12);
  expect(await readPixels(map, [[300, 150]])).toEqual([nothing]);
});

test('several requests within one frame give one drawing', async () => {
  const map = await showReadyMap();
  const layer = new HalvesLayer().addTo(map);
  await waitForDrawing(layer);
  layer.drawings = [];
  for (let request = 0; request < 3; request++) layer._redraw();
  await waitForFrame(map);
  await waitForFrame(map);
  expect(layer.drawings).toEqual([5]);
});

test('a removed layer leaves neither engine layer nor listeners, and can be added again', async () => {
  const map = await showReadyMap();
  const layer = new HalvesLayer().addTo(map);
  await waitForDrawing(layer);
  const { engineMap } = map;
  expect(engineMap.getLayersOrder()).toHaveLength(1);
  layer.remove();
  expect(engineMap.getLayersOrder()).toHaveLength(0);
  expect(layer.texture).toBeNull();
  layer.drawings = [];
  map.panBy([10, 10]);
  await waitForFrame(map);
  expect(layer.drawings).toEqual([]);
  layer.addTo(map);
  await waitForDrawing(layer);
  expect(await readPixels(map, [[300, 150]])).toEqual([green]);
});

test('removed while tiles load, a layer ends their loads, and asks for them when it comes back', async () => {
  const map = await showReadyMap();
  const loads: AbortSignal[] = [];
  const layer = new CanvasTileLayer(null, (_coords, signal) => {
    loads.push(signal);
    return new Promise(() => {});
  });
  layer.addTo(map);
  await vi.waitFor(() => expect(loads).not.toEqual([]));
  const count = loads.length;
  layer.remove();
  expect(loads.filter(({ aborted }) => !aborted)).toEqual([]);
  layer.addTo(map);
  await vi.waitFor(() => expect(loads).toHaveLength(2 * count));
});
