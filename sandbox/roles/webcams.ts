/*
 * Paints a webcam's picture for the site, instant and size named in the path, and answers 404 if
 * one of them is unknown or the frame counts as lost. The work goes to a worker through a tile
 * store keyed by the path.
 */
import { createTileStore } from '../maps/tileStore';
import { RequestError, type Role } from '../server/routes';
import { findSite } from '../stations/sites';
import { isFrameLost } from '../webcams/webcam';
import { runInWorker } from '../world/runInWorker';

const widths: Record<string, number> = { icon: 64, thumbnail: 200, preview: 480, mobile: 800, full: 1280 };

/** The pictures of the webcams, painted for the weather at their place and time. */
export const webcams: Role = ({ now }) => {
  const getPicture = createTileStore(24 * 1024 * 1024);
  return {
    'GET /picture/:id/:ts/:size': async ({ params, path }) => {
      const site = findSite('cams', params.id!);
      const width = widths[params.size!.replace(/\.jpg$/, '')];
      const ts = Number(params.ts);
      // Date holds NaN beyond its range, so this rejects huge numbers as well as text.
      if (!site || !width || !Number.isFinite(new Date(ts).getTime()) || isFrameLost(site, ts, now())) {
        throw new RequestError(404, 'There is no such picture');
      }
      const seed = Number(site.id);
      const { lat, lon } = site;
      // Successive minutes shift the number by 0 to 6: seed 100 in minute 8 gives 101.
      const body = await getPicture(path, () =>
        runInWorker('drawWebcam', seed + (Math.floor(ts / 60_000) % 7), { lat, lon, seed }, ts, width),
      );
      return { body, type: 'image/jpeg', maxAgeSeconds: 3600 };
    },
  };
};
