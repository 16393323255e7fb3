/*
 * Serves a model's minifest for the current time, looked up by category and name joined with a
 * slash. An unknown pair is a 404.
 */
import { RequestError, type Role } from '../../../server/routes';
import { createMinifest, getModel } from '../../../world/models';

export const metadata: Role = ({ now }) => ({
  'GET /metadata/v1.0/:category/:model/minifest.json': ({ params }) => {
    const model = getModel(`${params.category}/${params.model}`);
    if (!model) throw new RequestError(404, `No such model: "${params.category}/${params.model}"`);
    return { body: createMinifest(model, now()), maxAgeSeconds: 60 };
  },
});
