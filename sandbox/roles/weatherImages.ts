/*
 * Answers the map's requests for data tiles, fires, isolines and lightning frames. The handlers
 * turn pieces of the path into instants and tile numbers first, and bad ones end in a
 * RequestError: 400 for a time, 404 for a tile. Data tiles and isolines are then drawn by workers,
 * whose empty result also becomes a 404.
 */
import { createTileStore } from '../maps/tileStore';
import { RequestError, type Role, type Route } from '../server/routes';
import { drawTileInWorkers } from '../world/data-tiles/drawTileInWorkers';
import { findFires } from '../world/products/fires';
import { getModel } from '../world/models';
import { runInWorker } from '../world/runInWorker';
import { serveStrikeFrame } from './dataNode/sky/lightning';

/** Reads the ten digits YYYYMMDDHH as an instant; the sample world begins in 1970. */
function readHour(text: string): number {
  const parts = /^(\d{4})(\d\d)(\d\d)(\d\d)$/.exec(text);
  const instant = parts ? Date.parse(`${parts[1]}-${parts[2]}-${parts[3]}T${parts[4]}:00Z`) : NaN;
  // The negated comparison also catches NaN, which is what unmatched text and impossible dates
  // such as month 13 give.
  if (!(instant >= 0)) throw new RequestError(400, `Expected a time as YYYYMMDDHH, got "${text}"`);
  return instant;
}

/**
 * A zoom level has 2 ** z tiles along each side, so z = 2 allows x and y from 0 to 3. Text that is
 * no number becomes NaN and fails the integer test.
 */
function readTile(params: Record<string, string>) {
  const [z, x, y] = [params.z, params.x, params.y].map(Number) as [number, number, number];
  const count = 2 ** z;
  const fits = [z, x, y].every((value) => Number.isInteger(value) && value >= 0);
  if (!fits || z > 12 || x >= count || y >= count) {
    throw new RequestError(404, `No such tile: ${params.z}/${params.x}/${params.y}`);
  }
  return { z, x, y };
}

function serveDataTiles(): Route {
  // Made once when the routes are set up, so all requests for data tiles share it.
  const getTile = createTileStore(64 * 1024 * 1024);
  return async ({ path, params, query }) => {
    const directory = `${params.category}/${params.model}`;
    if (!getModel(directory)) throw new RequestError(404, `No such model: "${directory}"`);
    // The first part cannot contain a hyphen, so the name splits at the first one:
    // "wind-surface.jpg" gives wind and surface.
    const [, file, level, suffix] = /^(\w+)-([\w-]+)\.(jpg|png|webp)$/.exec(params.file!) ?? [];
    if (!file || !level) throw new RequestError(404, `No such data file: "${params.file}"`);
    const tile = readTile(params);
    const refTs = readHour(params.ref!);
    const ts = readHour(params.path!);
    // A missing, empty or unreadable "next" counts as 0 hours.
    const accumulatedHours = parseInt(query.get('next') ?? '0', 10) || 0;
    const marks = suffix === 'png' ? 'alpha' : 'blue';
    // One tile shows the whole world: there it is the hours that keep the workers busy.
    const key = tile.x + 2 * tile.y + (tile.z < 2 ? ts / 3_600_000 : 0);
    // The hours are part of the key, since tiles that differ only in them are different pictures.
    const body = await getTile(`${path} ${accumulatedHours}`, async () => {
      const order = { directory, refTs, ts, file, level, accumulatedHours, marks, ...tile } as const;
      const image = await drawTileInWorkers(key, order);
      // Thrown inside the callback, so a missing picture leaves it as an error and not as a body.
      if (!image) throw new RequestError(404, `${directory} has no "${file}" at ${level}`);
      return image;
    });
    return { body, type: 'image/png', maxAgeSeconds: 86_400 };
  };
}

export const weatherImages: Role = ({ now }) => ({
  'GET /blitz/v3/5mins/:start': serveStrikeFrame(now),
  'GET /im/v3.0/:category/:model/:ref/:path/wm_grid_257/:z/:x/:y/:file': serveDataTiles(),
  'GET /im/v3.0/analysis/nasa-firms/:ref/:path/wm_vector/:z/:x/:y/frpfire-surface.json': ({
    params,
    query,
  }) => ({
    body: findFires(readHour(params.ref!), readTile(params), query.get('downscaled') === 'true'),
    maxAgeSeconds: 3600,
  }),
  'GET /im/v3.0/:category/:model/:ref/:path/wm_isolines/0/0/0/:file': async ({ params }) => {
    const directory = `${params.category}/${params.model}`;
    const [, kind = '', level = ''] = /^(\w+)-(\w+)\.json$/.exec(params.file!) ?? [];
    // The run comes before the hour shown, and the spread below hands them to the worker in this
    // order.
    const times = [readHour(params.ref!), readHour(params.path!)] as const;
    const isolines = await runInWorker(
      'drawIsolines',
      times[1] / 3_600_000,
      directory,
      ...times,
      kind,
      level,
    );
    if (!isolines) throw new RequestError(404, `${directory} has no isolines "${params.file}"`);
    return { body: isolines, maxAgeSeconds: 86_400 };
  },
});
