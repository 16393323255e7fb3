/*
 * Answers city tile requests: labels of the tile whose classes start with "ci" become places, and
 * a worker builds their forecast for the model in the path. An unknown model shows only as an
 * empty result from the worker, which becomes a 404.
 */
import { findLabels } from '../../maps/labels';
import { RequestError, type Role } from '../../routes';
import { runInWorker } from '../../world/runInWorker';

export const cityTiles: Role = ({ now }) => ({
  'GET /citytile/v1.0/:model/:z/:x/:y': async ({ params, query }) => {
    const [z, x, y] = [params.z, params.x, params.y].map(Number) as [number, number, number];
    if (![z, x, y].every(Number.isInteger)) throw new RequestError(400, 'Expected whole numbers as a tile');
    const cities = findLabels('en', z, x, y)
      .filter(([, , classes]) => classes.startsWith('ci'))
      .map(([id, , , lon, lat]) => ({ id, lat, lon }));
    const refTs = Date.parse(query.get('refTime') ?? '');
    // Missing, zero or unreadable hours become 240, and the cap of 400 is applied when the order
    // is handed over.
    const hours = Number(query.get('hours')) || 240;
    const forecast = await runInWorker(
      'buildCityForecast',
      x + 2 * y,
      `forecast/${params.model}`,
      cities,
      now(),
      Number.isNaN(refTs) ? undefined : refTs,
      Math.min(hours, 400),
    );
    if (!forecast) throw new RequestError(404, `No such model: "${params.model}"`);
    return { body: forecast, maxAgeSeconds: 600 };
  },
});
