/*
 * Draws fires on a real map and reads the pixels back, then follows the layer's GPU objects
 * through removal and the loss of the context. The drawing runs once for each way the layer can
 * feed the GPU, and all of them must give the same picture.
 */
import { getGpuContext, runOnGpu, type TesseraMap } from '@tessera';
import { expect, test, vi } from 'vitest';
import { readPixels, showReadyMap, waitForFrame } from '../../../tessera/testMap';
import type { Fire } from './FireIndex';
import { FiresLayer } from './FiresLayer';

const createFire = (lat: number, lon: number, frp: number, fireArea: number): Fire => ({
  lat,
  lon,
  frp,
  fireArea,
  scanDate: '',
});
/**
 * The shader gets 0.1 for this power and 2 for the area; the weak fire gets about 0.027 and 0.
 */
const strong = createFire(0, -176, 5000, 100);
const weak = createFire(0, -170, 10, 1);

async function showLayer(options?: { webGL1?: boolean }): Promise<{ map: TesseraMap; layer: FiresLayer }> {
  const map = await showReadyMap(options);
  map.engineMap.addLayer({ id: 'ground', type: 'background', paint: { 'background-color': '#0000ff' } });
  map.setView([0, -173], 5);
  const layer = new FiresLayer();
  map.engineMap.addLayer(layer);
  return { map, layer };
}

const readAt = (map: TesseraMap, places: [lat: number, lon: number][]) =>
  readPixels(
    map,
    places.map((place) => {
      const { x, y } = map.latLngToContainerPoint(place);
      return [x, y];
    }),
  );

test.each(['WebGL 2', 'WebGL 1', 'no instances'])(
  'a strong fire glows yellow in every copy of the world, a weak one red: %s',
  async (kind) => {
    if (kind === 'no instances') {
      // Without the extension WebGL 1 cannot draw instances, so the layer has to repeat each
      // fire's numbers for every corner. This must be in place before the layer first prepares its
      // GPU objects.
      vi.spyOn(WebGLRenderingContext.prototype, 'getExtension').mockReturnValue(null);
    }
    const { map, layer } = await showLayer({ webGL1: kind !== 'WebGL 2' });
    layer.setFires([strong, weak]);
    await waitForFrame(map);
    const [centre, beside, faint] = await readAt(map, [
      [0, -176],
      [0, -175.6],
      [0, -170],
    ]);
    expect(centre![0]).toBe(255);
    expect(centre![1]).toBeGreaterThan(150);
    // Pure ground colour: the spot ends before 0.4 degrees.
    expect(beside).toEqual([0, 0, 255, 255]);
    expect(faint![0]).toBeGreaterThan(50);
    expect(faint![1]).toBe(0);
    // The view now crosses the 180th meridian, and the fire at -176 appears at 184, in the next
    // copy of the world.
    map.setView([0, 179], 5);
    await waitForFrame(map);
    expect((await readAt(map, [[0, 184]]))[0]).toEqual(centre);
    vi.restoreAllMocks();
  },
);

test('it leaves nothing on the GPU, and a lost context does not stop the app', async () => {
  const { map, layer } = await showLayer();
  const gl = getGpuContext(map.engineMap) as WebGL2RenderingContext;
  const alive = new Set<unknown>();
  for (const kind of ['Buffer', 'Program', 'Shader', 'VertexArray'] as const) {
    // Bound before the spy replaces it, or the mock would call itself.
    const create = gl[`create${kind}`].bind(gl) as (type: number) => object;
    vi.spyOn(gl, `create${kind}`).mockImplementation((type?: number) => {
      const made = create(type!);
      alive.add(made);
      return made;
    });
    vi.spyOn(gl, `delete${kind}`).mockImplementation((object: unknown) => void alive.delete(object));
  }
  layer.setFires([strong]);
  runOnGpu(map.engineMap, () => layer.prerender(gl));
  expect(alive.size).toBeGreaterThan(4);
  map.engineMap.removeLayer(layer.id);
  expect(alive.size).toBe(0);
  vi.restoreAllMocks();

  map.engineMap.addLayer(layer);
  await waitForFrame(map);
  gl.getExtension('WEBGL_lose_context')!.loseContext();
  // Nothing is expected after this; the test passes if none of these calls throws on the lost
  // context.
  layer.setFires([strong, weak]);
  layer.prerender(gl);
  layer.render(gl);
  layer.onRemove(map.engineMap, gl);
});
