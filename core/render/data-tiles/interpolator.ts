import type { LatLonSampler, PixelSampler, Renderer } from '../control/Renderer';
import { renderers } from '../control/renderers';

/** The samplers of the first open renderer that can read values, whoever draws the weather. */
function getSamplers(): Promise<{ byLatLon: LatLonSampler; byPixel: PixelSampler } | null> {
  const renderer = Object.values<Renderer>(renderers).find(
    ({ isOpen, interpolator }) => isOpen && interpolator,
  );
  if (!renderer) return Promise.resolve(null);
  return new Promise((resolve) => {
    renderer.interpolator!.createFun((byLatLon, byPixel) => resolve({ byLatLon, byPixel }));
  });
}

export async function getLatLonInterpolator(): Promise<LatLonSampler | null> {
  return (await getSamplers())?.byLatLon ?? null;
}

/** For world pixels of the map's current zoom. */
export async function getXYInterpolator(): Promise<PixelSampler | null> {
  return (await getSamplers())?.byPixel ?? null;
}
