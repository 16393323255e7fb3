/*
 * Answers requests for the paths that air takes from a place along chosen levels. All parameters
 * are checked here before a worker follows the wind, and the model's name as asked for is put on
 * each path in the answer.
 */
import { readPlace, RequestError, type Role } from '../../../server/routes';
import { getLevel } from '../../../world/levels';
import { createMinifest, getModel } from '../../../world/models';
import { runInWorker } from '../../../world/runInWorker';
import { readRefTs } from './routePlanner';

const farthestStartMs = 30 * 24 * 3_600_000;

export const trajectories: Role = ({ now }) => ({
  'GET /rplanner/v1/trajectory/paths': async (request) => {
    const read = (name: string) => request.query.get(name) ?? '';
    const refuse = (name: string, expected: string): never => {
      throw new RequestError(400, `Expected "${name}" as ${expected}, got "${read(name)}"`);
    };

    // Without a comma lon becomes "none", so readPlace gets text that it can refuse as no number.
    const [lat = '', lon = 'none'] = read('coords').split(',');
    const place = readPlace({ ...request, params: { lat, lon } });
    const name = read('model');
    // A forecast model wins over an analysis of the same name. As refuse returns never, known
    // keeps the type of a found model.
    const known =
      getModel(`forecast/${name}`) ?? getModel(`analysis/${name}`) ?? refuse('model', 'a known model');
    // Repeated levels are dropped before the lookup, and one unknown level refuses the whole
    // request.
    const levels = [...new Set(read('levels').split(','))].map(
      (ident) => getLevel(ident)?.ident ?? refuse('levels', 'a list of levels'),
    );
    const startTs = Date.parse(read('startTime'));
    if (!(Math.abs(startTs - now()) < farthestStartMs)) refuse('startTime', 'a date of these weeks');
    const hours = Number(read('duration'));
    if (!(hours > 0 && hours <= 24)) refuse('duration', 'up to 24 hours');

    const refTs = readRefTs(request, now()) ?? Date.parse(createMinifest(known, now()).ref);
    const model = { directory: known.directory, refTs };
    const paths = await runInWorker('followWind', 1, { ...place, model, levels, startTs, hours });
    return { body: { paths: paths.map((path) => ({ model: name, ...path })) } };
  },
});
