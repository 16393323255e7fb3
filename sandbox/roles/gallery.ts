/*
 * Serves a plugin's script, description and screenshot by the plugin's name, and lets a PUT change
 * its gallery entry. The work is left to the `gallery` object; these routes add the content types.
 */
import type { GalleryEntry } from '../gallery';
import { requireOwnOrigin } from '../server/origins';
import type { Role } from '../server/routes';

export const gallery: Role = ({ gallery }) => ({
  'GET /:name/plugin.min.js': async ({ params }) => ({
    body: await gallery.bundle(params.name!),
    type: 'text/javascript',
  }),
  'GET /:name/plugin.json': async ({ params }) => ({
    body: await gallery.readFile(params.name!, 'plugin.json'),
    type: 'application/json',
  }),
  'GET /:name/screenshot.svg': async ({ params }) => ({
    body: await gallery.readFile(params.name!, 'screenshot.svg'),
    type: 'image/svg+xml',
    maxAgeSeconds: 3600,
  }),
  'PUT /:name': ({ params, json, headers }) => {
    // Has to stay ahead of the change, so that a request it rejects leaves the entry as it was.
    requireOwnOrigin(headers);
    gallery.change(params.name!, json<Partial<GalleryEntry>>());
    return {};
  },
});
