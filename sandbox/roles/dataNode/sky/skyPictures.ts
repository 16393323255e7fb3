/*
 * Draws small sky pictures in a worker and keeps them in a store, keyed by everything that shapes
 * the picture.
 */
import { createTileStore } from '../../../maps/tileStore';
import { readPlace, RequestError, type Role } from '../../../server/routes';
import { floorTo, minuteMs } from '../../../sky/frameTimes';
import { runInWorker } from '../../../world/runInWorker';

const frameMs = { radar: 5 * minuteMs, satellite: 10 * minuteMs };

/** Small pictures of the newest radar or satellite frame around a place. */
export const skyPictures: Role = ({ now }) => {
  const getPicture = createTileStore(4 * 1024 * 1024);
  return {
    'GET /widget/:kind/:mode/image': async (request) => {
      const { query } = request;
      const { kind } = request.params;
      if (kind !== 'radar' && kind !== 'satellite')
        throw new RequestError(404, `There are no pictures of "${kind}"`);
      // A missing, zero or unreadable side becomes 200; 5 becomes 16 and 5000 becomes 800.
      const readSide = (name: string) =>
        Math.min(Math.max(Math.round(Number(query.get(name))) || 200, 16), 800);
      const place = readPlace({ ...request, params: Object.fromEntries(query) });
      // The order is both the key and the drawing instruction. Rounding the time down makes
      // requests within one frame share a picture: at 09:47 radar takes 09:45 and satellite 09:40.
      const order = {
        kind,
        ...place,
        ts: floorTo(now(), frameMs[kind]),
        width: readSide('w'),
        height: readSide('h'),
      } as const;
      const body = await getPicture(JSON.stringify(order), () => runInWorker('drawSkyPicture', 1, order));
      return { body, type: 'image/jpeg', maxAgeSeconds: 60 };
    },
  };
};
