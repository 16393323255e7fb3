/*
 * Serves the minifest of a model's runs for the current time, found by category and name joined
 * with a slash, or a 404.
 */
import { RequestError, type Role } from '../../routes';
import { createMinifest, modelRuns } from '../../world/runs';

export const metadata: Role = ({ now }) => ({
  'GET /metadata/v1.0/:category/:model/minifest.json': ({ params }) => {
    const runs = modelRuns[`${params.category}/${params.model}`];
    if (!runs) throw new RequestError(404, `No such model: "${params.category}/${params.model}"`);
    return { body: createMinifest(runs, now()), maxAgeSeconds: 60 };
  },
});
