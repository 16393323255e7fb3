import type { LatLonSampler, PixelSampler, Renderer } from '../control/Renderer';
import { renderers } from '../control/renderers';

const table = Object.values<Renderer>(renderers);

/** Whether a renderer can read values, or is on its way and may be able to. */
const isReadable = () =>
  table.some(({ isOpen, isWanted, interpolator }) => (isOpen ? interpolator : isWanted));

/** The samplers of the first open renderer that can read values, whoever draws the weather. */
function getSamplers(): Promise<{ byLatLon: LatLonSampler; byPixel: PixelSampler } | null> {
  const renderer = table.find(({ isOpen, interpolator }) => isOpen && interpolator);
  if (!renderer) return Promise.resolve(null);
  return new Promise((resolve) => {
    renderer.interpolator!.createFun((byLatLon, byPixel) => resolve({ byLatLon, byPixel }));
  });
}

/** Null where there are no values to read. The sampler gives no answer until there is a renderer that knows one. */
export async function getLatLonInterpolator(): Promise<LatLonSampler | null> {
  return isReadable() ? async (...args) => (await getSamplers())?.byLatLon(...args) : null;
}

/** The same for world pixels of the map's current zoom. */
export async function getXYInterpolator(): Promise<PixelSampler | null> {
  return isReadable() ? async (...args) => (await getSamplers())?.byPixel(...args) : null;
}
