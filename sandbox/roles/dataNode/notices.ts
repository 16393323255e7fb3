import type { Role } from '../../routes';

/** News: what the app looks for when it starts. */
export const notices: Role = ({ gallery }) => ({
  'GET /articles/startup/article': () => ({ status: 204 }),
  'GET /articles/startup/promotion': () => ({ status: 204 }),
  'GET /plugins/list': async ({ origin }) => ({
    body: (await gallery.list()).map((item) => ({
      ...item,
      url: new URL(`../gallery/${item.name}`, `${origin}/`).href,
    })),
  }),
});
