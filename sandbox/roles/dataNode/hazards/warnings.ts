/*
 * Looks up warnings for a place or cuts them into map tiles, as of now. A place without warnings
 * gets an empty 204.
 */
import { cutWarningTile, findWarnings } from '../../../hazards/warnings';
import { readTile } from '../../../server/readTile';
import { readPlace, type Role } from '../../../server/routes';

/** Official warnings, for a place and as tiles. */
export const warnings: Role = ({ now }) => ({
  'GET /capalerts/:lat/:lon': async (request) => {
    const { query } = request;
    const { lat, lon } = readPlace(request);
    const found = await findWarnings(lat, lon, now(), query.get('lang') ?? undefined);
    if (!found) return { status: 204 };
    // A missing, zero or unreadable count becomes Infinity, so slice keeps all. With "detailed"
    // the limit plays no part.
    const most = Number(query.get('maxCount')) || Infinity;
    return { body: query.has('detailed') ? found : found.data.slice(0, most) };
  },
  'GET /capalerts/tiles/:z/:x/:y': async (request) => ({
    body: await cutWarningTile(readTile(request), now()),
  }),
});
