import { readPlace, type Role } from '../../routes';
import { findWarnings } from '../../stations/warnings';

/** Warnings, storms and news: what the app looks for when it starts. */
export const notices: Role = ({ now, gallery }) => ({
  'GET /capalerts/:lat/:lon': (request) => {
    const { lat, lon } = readPlace(request);
    const warnings = findWarnings(lat, lon, now());
    if (!warnings.data.length) return { status: 204 };
    const most = Number(request.query.get('maxCount')) || Infinity;
    return { body: request.query.has('detailed') ? warnings : warnings.data.slice(0, most) };
  },
  'GET /articles/startup/article': () => ({ status: 204 }),
  'GET /articles/startup/promotion': () => ({ status: 204 }),
  'GET /plugins/list': async ({ origin }) => ({
    body: (await gallery.list()).map((item) => ({
      ...item,
      url: new URL(`../gallery/${item.name}`, `${origin}/`).href,
    })),
  }),
});
