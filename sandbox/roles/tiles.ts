import { drawBaseMap, drawLandMask, type BaseMapStyle } from '../maps/drawBaseMap';
import { findLabels } from '../maps/labels';
import { createTileStore } from '../maps/tileStore';
import { readTile } from '../readTile';
import type { Answer, Role, Route, SandboxRequest } from '../routes';

const day = 86400;

/** Base maps, land masks and place names. */
export const tiles: Role = () => {
  const getTile = createTileStore(64 * 1024 * 1024);

  const answer = async (request: SandboxRequest, draw: () => Promise<Buffer>): Promise<Answer> => ({
    body: await getTile(request.path, draw),
    type: 'image/png',
    maxAgeSeconds: day,
  });

  const baseMap =
    (style: BaseMapStyle, size: 256 | 512, borders: 'countries' | 'indian'): Route =>
    (request) => {
      const tile = readTile(request);
      return answer(request, () => drawBaseMap(style, { ...tile, size }, borders));
    };

  return {
    'GET /tiles/v11.2/darkmap/:z/:x/:y': baseMap('darkmap', 256, 'countries'),
    'GET /tiles/v11.2/darkmap-retina/:z/:x/:y': baseMap('darkmap', 512, 'countries'),
    'GET /tiles/v11.2/simple/:z/:x/:y': baseMap('simple', 256, 'countries'),
    'GET /tiles/v11.2/simple-retina/:z/:x/:y': baseMap('simple', 512, 'countries'),
    'GET /tiles/v11.2/in/darkmap/:z/:x/:y': baseMap('darkmap', 256, 'indian'),
    'GET /tiles/v11.2/in/darkmap-retina/:z/:x/:y': baseMap('darkmap', 512, 'indian'),
    'GET /tiles/v11.2/in/simple/:z/:x/:y': baseMap('simple', 256, 'indian'),
    'GET /tiles/v11.2/in/simple-retina/:z/:x/:y': baseMap('simple', 512, 'indian'),
    'GET /tiles/v11.2/grayland/:z/:x/:y': (request) => {
      const tile = readTile(request);
      return answer(request, () => drawLandMask({ ...tile, size: 256 }));
    },

    'GET /labels/v2.1/:language/:z/:x/:y': (request) => {
      const { z, x, y } = readTile(request);
      return { body: findLabels(request.params.language!, z, x, y), maxAgeSeconds: day };
    },
  };
};
