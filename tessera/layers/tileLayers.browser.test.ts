/*
 * Draws raster tiles and tiles made of page elements on a real map in the browser, and checks them
 * by pixels, requested addresses and screen positions. The raster tests share one protocol,
 * registered once, that logs each address and answers with a black picture, or fails when the
 * address contains "missing". Drawing and loading finish at their own pace, so the tests poll for
 * a state before they assert what depends on it.
 */
import { addProtocol } from 'maplibre-gl';
import { beforeAll, describe, expect, test, vi } from 'vitest';
import { GridLayer } from './GridLayer';
import { latLng } from '../geometry/LatLng';
import { readPixels, showReadyMap } from '../testMap';
import { TileLayer } from './TileLayer';
import { getCoordsKey, type TileCoords } from '../tiles/tileCoords';
import { VisibilityTree } from '../tiles/VisibilityTree';
import type { TesseraMap } from '../map/TesseraMap';

describe('raster tiles', () => {
  const requests: string[] = [];

  beforeAll(async () => {
    const canvas = new OffscreenCanvas(1, 1);
    canvas.getContext('2d')!.fillRect(0, 0, 1, 1);
    const picture = await (await canvas.convertToBlob()).arrayBuffer();
    addProtocol('black', async ({ url }) => {
      // Logged before the failure below, so requests for missing tiles count too.
      requests.push(url);
      if (url.includes('missing')) throw new Error('No tile');
      // A copy for each tile, since a buffer that is transferred to another thread can't be used
      // again here.
      return { data: picture.slice(0) };
    });
  });

  // Polls one pixel until it is black with the given alpha; opacity 0.5 gives 255 * 0.5 = 127.5,
  // read as 128.
  const waitForBlack = (map: TesseraMap, alpha = 255) =>
    vi.waitFor(async () => expect(await readPixels(map, [[200, 150]])).toEqual([[0, 0, 0, alpha]]));

  test('are drawn by the engine in their bucket, up to the zoom after their last one', async () => {
    const map = await showReadyMap({ fadeDuration: 0, zoom: 11.9 });
    const layer = new TileLayer('black://{s}/{z}/{x}/{y}/{s}', {
      ...{ subdomains: '123', minZoom: 12, maxZoom: 11, layerBucketId: 100, opacity: 0.5 },
    });
    const onLoad = vi.fn();
    layer.on('load', onLoad).addTo(map);
    await waitForBlack(map, 128);
    await vi.waitFor(() => expect(onLoad).toHaveBeenCalledOnce());
    // The view is at 11.9, but the tiles must come from level 11. The back-reference demands the
    // same subdomain in both places of one address.
    for (const url of requests) expect(url).toMatch(/^black:\/\/([123])\/11\/\d+\/\d+\/\1$/);
    layer.setOpacity(1);
    await waitForBlack(map);
    layer.visible = false;
    // Read once without polling: hiding must show in the very next picture.
    expect(await readPixels(map, [[200, 150]])).toEqual([[0, 0, 0, 0]]);
    layer.visible = true;
    map.setZoom(12);
    expect(await readPixels(map, [[200, 150]])).toEqual([[0, 0, 0, 0]]);
    map.setZoom(11.5);
    requests.length = 0;
    layer.setUrl('black://other/{z}/{x}/{y}');
    await vi.waitFor(() => expect(requests.some((url) => url.startsWith('black://other'))).toBe(true));
    layer.redraw();
    await waitForBlack(map);
    layer.remove();
    expect(map.engineMap.getStyle()).toMatchObject({ sources: {}, layers: [] });
  });

  // The zooms round to levels 5, 4 and 1, so both directions of rounding occur; the second view
  // lies across the antimeridian.
  test.each([
    [[50, 15], 5.4],
    [[-40, 179.9], 3.6],
    [[0, 0], 1.2],
  ] as const)('are those that a visibility tree wants at %j and zoom %f', async (center, zoom) => {
    const map = await showReadyMap({ fadeDuration: 0, center, zoom, width: 900, height: 500 });
    const layer = new TileLayer('black://{z}/{x}/{y}').addTo(map);
    await vi.waitFor(() => expect(layer.isLoading()).toBe(false));
    const camera = map.engineMap.transform;
    const tree = new VisibilityTree(camera, { tileSize: 256, roundZoom: true, forceConstantZoom: true });
    // The engine gives a column within one world plus a count of worlds. Unrolled, column 0 at
    // level 4 with wrap 1 becomes 16, which is how the tree numbers it.
    const drawn = layer
      .sourceCache()!
      .getVisibleCoordinates()
      .map(({ canonical: { x, y, z }, wrap }) => getCoordsKey({ x: x + wrap * 2 ** z, y, z }));
    expect(tree.desiredTiles.map(getCoordsKey).sort()).toEqual(drawn.sort());
    // A second check that doesn't depend on the engine's list: the view's rectangle of tiles, with
    // both edge columns and rows included, hence the + 1.
    const bounds = map.getTileBounds(Math.round(zoom));
    expect(tree.desiredTiles).toHaveLength(
      (bounds.max.x - bounds.min.x + 1) * (bounds.max.y - bounds.min.y + 1),
    );
  });

  test('that are missing leave the map working, and one line in the console', async () => {
    const warn = vi.spyOn(console, 'warn').mockImplementation(() => {});
    const error = vi.spyOn(console, 'error').mockImplementation(() => {});
    const map = await showReadyMap({ fadeDuration: 0 });
    requests.length = 0;
    new TileLayer('black://missing/{z}/{x}/{y}').addTo(map);
    await vi.waitFor(() => expect(requests.length).toBeGreaterThan(4));
    // A second layer shows that loading and drawing go on after the failures.
    new TileLayer('black://there/{z}/{x}/{y}').addTo(map);
    await waitForBlack(map);
    expect([warn.mock.calls.length, error.mock.calls.length]).toEqual([1, 0]);
    warn.mockRestore();
    error.mockRestore();
  });
});

describe('tiles of page elements', () => {
  class LabelLayer extends GridLayer<string> {
    /**
     * Odd columns have no data, on the negative side too, where the remainder is -1.
     */
    override _loadTileData({ x, y, z }: TileCoords): string | null {
      return x % 2 ? null : `${z}/${x}/${y}`;
    }

    override _createTileContents(element: HTMLElement, _coords: TileCoords, text: string): void {
      element.textContent = text;
    }
  }

  /** Where the tile's north-west corner lies on screen. */
  function getCorner(map: TesseraMap, { x, y, z }: TileCoords) {
    // Inverse Mercator: the middle row edge, y = 2 ** z / 2, gives latitude 0. Columns beyond the
    // world give longitudes beyond 180, so a tile on another copy is compared in its own place.
    const lat = (Math.atan(Math.sinh(Math.PI * (1 - (2 * y) / 2 ** z))) * 180) / Math.PI;
    return map.latLngToContainerPoint(latLng(lat, (x / 2 ** z) * 360 - 180));
  }

  test.each([
    [256, 5, 5],
    [GridLayer.getTileSizeForZoomOffset(0.5), 5.2, 5],
    [GridLayer.getTileSizeForZoomOffset(0.5), 5.7, 5],
    [512, 5.7, 5],
  ])('of %f pixels lie on the tiles of the map at zoom %f', async (tileSize, zoom, level) => {
    const map = await showReadyMap({ center: [60, 179], width: 900, zoom: 4 });
    const layer = new LabelLayer({ tileSize }).addTo(map);
    // Zooming and then panning, so that positions are tested after the elements were projected
    // anew and their pane was shifted.
    map.setZoom(zoom).panBy([31, -17]);
    await vi.waitFor(() => expect(layer._gridTiles.size).toBeGreaterThan(0));
    let hasTileBeyondDateLine = false;
    for (const { element, coordinates } of layer._gridTiles.values()) {
      expect(coordinates.z).toBe(level);
      // The remainder of a negative even column is -0, which toBe tells apart from 0.
      expect(Math.abs(coordinates.x % 2)).toBe(0);
      hasTileBeyondDateLine ||= coordinates.x >= 2 ** level || coordinates.x < 0;
      const { left, top } = element.getBoundingClientRect();
      expect(getCorner(map, coordinates).distanceTo([left, top])).toBeLessThan(2);
    }
    expect(hasTileBeyondDateLine).toBe(true);
  });

  test('come and go with the view', async () => {
    const map = await showReadyMap();
    const layer = new LabelLayer({ keepBuffer: 0, className: 'labels' });
    const [onLoad, onUnload] = [vi.fn(), vi.fn()];
    layer.on('tileload', onLoad).on('tileunload', onUnload).addTo(map);
    await vi.waitFor(() => expect(onLoad).toHaveBeenCalled());
    map.panBy([3000, 0]);
    // The jump is over when panBy returns: the loaded tiles have all left, and none of the new
    // view has loaded yet.
    expect(onUnload.mock.calls.length).toBe(onLoad.mock.calls.length);
    expect(layer.container?.isConnected).toBe(true);
    layer.remove();
    expect(layer.container?.isConnected).toBe(false);
    expect(layer._tileCache.requestedTilesCount).toBe(0);
  });
});
