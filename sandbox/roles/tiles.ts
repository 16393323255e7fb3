/*
 * Answers for base maps, land masks, landscape pictures and place names. Tile handlers read and
 * check the tile first, then ask one shared store for the picture, which a worker draws when it is
 * needed. As all of them share that store, each key must hold everything that changes the picture.
 * Labels are looked up directly and do not pass through it.
 */
import { readFile } from 'node:fs/promises';
import type { BaseMapStyle } from '../maps/drawBaseMap';
import { findLabels } from '../maps/labels';
import { createTileStore } from '../maps/tileStore';
import { readTile } from '../server/readTile';
import { runInWorker } from '../world/runInWorker';
import {
  readLanguage,
  RequestError,
  type Answer,
  type Role,
  type Route,
  type SandboxRequest,
} from '../server/routes';

const day = 86400;

/** Neighbouring tiles go to different workers, so that a screen of them is soon drawn. */
const findKey = ({ x, y }: { x: number; y: number }) => x + 2 * y;

/** Base maps, land masks and place names. */
export const tiles: Role = () => {
  const getTile = createTileStore(64 * 1024 * 1024);

  // The path is the whole key, which suffices where style, size and borders are all part of the
  // address. A handler that also heeds the query must not use this.
  const answer = async (request: SandboxRequest, draw: () => Promise<Buffer>): Promise<Answer> => ({
    body: await getTile(request.path, draw),
    type: 'image/png',
    maxAgeSeconds: day,
  });

  // Makes one handler for each fixed mix of style, size and borders.
  const baseMap =
    (style: BaseMapStyle, size: 256 | 512, borders: 'countries' | 'indian'): Route =>
    (request) => {
      // Read before the store is asked, so a tile that does not exist is refused without any
      // drawing.
      const tile = readTile(request);
      return answer(request, () =>
        runInWorker('drawBaseMap', findKey(tile), style, { ...tile, size }, borders),
      );
    };

  return {
    'GET /credits': async () => ({
      body: await readFile(new URL('../maps/LICENCES.md', import.meta.url)),
      type: 'text/plain; charset=utf-8',
    }),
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
      return answer(request, () => runInWorker('drawLandMask', findKey(tile), { ...tile, size: 256 }));
    },

    'GET /v1/maptiles/:style/:size/:z/:x/:y/': async (request) => {
      const { style, size } = request.params;
      // The check also narrows the type for the worker, and keeps out `photo`, which
      // `drawLandscape` knows but this address does not offer.
      if (style !== 'outdoor' && style !== 'winter') {
        throw new RequestError(404, `There is no map of the style "${style}"`);
      }
      const tile = readTile(request);
      const language = readLanguage(request.query.get('lang'));
      // Only `256@2x` doubles the pixels; any other size is answered with 256.
      const view = { ...tile, size: size === '256@2x' ? 512 : 256 };
      // The language comes from the query and is not in the path, so it is added to the key.
      // Without it, the first language asked for would be served to everyone.
      const picture = await getTile(`${request.path}${language}`, () =>
        runInWorker('drawLandscape', findKey(tile), style, view, language),
      );
      return { body: picture, type: 'image/webp', maxAgeSeconds: day };
    },

    'GET /tiles/ortho/v1.0/:z/:name': async (request) => {
      // The name carries the whole tile, as in `5-17-10`: zoom 5, column 17, row 10. Its zoom is
      // the one used, not that of the folder.
      const [z, x, y] = request.params.name!.split('-');
      // Goes through `readTile` with replaced parameters, so these addresses are held to the same
      // checks as the others.
      const tile = readTile({ ...request, params: { z: z!, x: x!, y: y! } });
      const picture = await getTile(request.path, () =>
        runInWorker('drawLandscape', findKey(tile), 'photo', { ...tile, size: 256 }),
      );
      return { body: picture, type: 'image/jpeg', maxAgeSeconds: day };
    },

    'GET /labels/v2.1/:language/:z/:x/:y': (request) => {
      const { z, x, y } = readTile(request);
      return { body: findLabels(readLanguage(request.params.language), z, x, y), maxAgeSeconds: day };
    },
  };
};
