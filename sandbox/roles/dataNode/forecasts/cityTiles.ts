/*
 * Answers city tile requests with a forecast that a worker builds for the labels whose classes
 * start with "ci", handed through a tile store as finished JSON. The model is resolved before the
 * store is asked, so an unknown one is refused without any work for the worker.
 */
import { findLabels } from '../../../maps/labels';
import { createTileStore } from '../../../maps/tileStore';
import { RequestError, type Role } from '../../../server/routes';
import { hourMs } from '../../../world/atmosphere/systems';
import { createMinifest, getModel } from '../../../world/models';
import { runInWorker } from '../../../world/runInWorker';

export const cityTiles: Role = ({ now }) => {
  const getTile = createTileStore(16 * 1024 * 1024);
  return {
    'GET /citytile/v1.0/:model/:z/:x/:y': async ({ path, params, query }) => {
      const [z, x, y] = [params.z, params.x, params.y].map(Number) as [number, number, number];
      if (![z, x, y].every(Number.isInteger)) throw new RequestError(400, 'Expected whole numbers as a tile');
      const directory = `forecast/${params.model}`;
      const model = getModel(directory);
      if (!model) throw new RequestError(404, `No such model: "${params.model}"`);
      const asked = Date.parse(query.get('refTime') ?? '');
      const refTs = Number.isNaN(asked) ? Date.parse(createMinifest(model, now()).ref) : asked;
      const hoursFromNow = Math.min(Number(query.get('hours')) || 240, 400);
      // Counts from the run, not from now: 9.5 hours after refTs, with 240 asked for, it is
      // floor(249.5) = 249. Rounding down keeps the store key below unchanged until the next full
      // hour of the run.
      const lastHour = Math.floor((now() - refTs) / hourMs + hoursFromNow);
      const body = await getTile(`${path} ${refTs} ${lastHour}`, async () => {
        const cities = findLabels('en', z, x, y)
          .filter(([, , classes]) => classes.startsWith('ci'))
          .map(([id, , , lon, lat]) => ({ id, lat, lon }));
        const forecast = await runInWorker(
          'buildCityForecast',
          x + 2 * y,
          directory,
          cities,
          refTs,
          lastHour,
        );
        return Buffer.from(JSON.stringify(forecast));
      });
      return { body, type: 'application/json; charset=utf-8' };
    },
  };
};
