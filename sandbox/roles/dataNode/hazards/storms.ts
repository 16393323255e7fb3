/*
 * Lists storms, counts them and describes one by its id, each as of the moment of the request. The
 * count is the length of the same list, and an id not found then is a 404.
 */
import { describeStorm, listStorms } from '../../../hazards/storms';
import { RequestError, type Role } from '../../../server/routes';

/** The tropical cyclones of the sample world. */
export const storms: Role = ({ now }) => ({
  'GET /tc/v2/storms': () => ({ body: listStorms(now()) }),
  'GET /tc/v2/storms/active/count': () => ({ body: { activeStormCount: listStorms(now()).storms.length } }),
  'GET /tc/v2/storms/:id': ({ params }) => {
    const storm = describeStorm(params.id!, now());
    if (!storm) throw new RequestError(404, `There is no active storm "${params.id}"`);
    return { body: storm };
  },
});
