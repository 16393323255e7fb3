/*
 * Serves aerial tiles as JPEG, drawn in a worker and held in a tile store that lives as long as
 * the role.
 */
import { createTileStore } from '../../../maps/tileStore';
import { readTile } from '../../../server/readTile';
import type { Role } from '../../../server/routes';
import { runInWorker } from '../../../world/runInWorker';

/** The aerial base map from near by. */
export const satelliteMap: Role = () => {
  const getTile = createTileStore(16 * 1024 * 1024);
  return {
    'GET /maptile/2.1/maptile/newest/satellite.day/:z/:x/:y/256/jpg': async (request) => {
      const view = { ...readTile(request), size: 256 };
      // The path holds zoom, column and row, and the size is fixed, so it is enough as a key.
      const picture = await getTile(request.path, () =>
        runInWorker('drawLandscape', view.x + view.y, 'photo', view),
      );
      return { body: picture, type: 'image/jpeg', maxAgeSeconds: 86_400 };
    },
  };
};
