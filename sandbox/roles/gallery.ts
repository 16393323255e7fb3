import type { GalleryEntry } from '../gallery';
import { requireOwnOrigin } from '../origins';
import type { Role } from '../routes';

export const gallery: Role = ({ gallery }) => ({
  'GET /:name/plugin.min.js': async ({ params }) => ({
    body: await gallery.bundle(params.name!),
    type: 'text/javascript',
  }),
  'PUT /:name': ({ params, json, headers }) => {
    requireOwnOrigin(headers);
    gallery.change(params.name!, json<Partial<GalleryEntry>>());
    return {};
  },
});
