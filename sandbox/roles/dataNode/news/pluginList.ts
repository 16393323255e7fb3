/*
 * Turns the gallery's entries into the list that the app reads, adding addresses and moving the
 * author into the profile fields. An entry's own isObsolete wins over the default, as it is spread
 * later.
 */
import type { Role } from '../../../server/routes';
import { getPageAddress } from '../../media/outsidePages';

/** What the plugin gallery offers. */
export const pluginList: Role = ({ gallery }) => ({
  'GET /plugins/list': (request) => {
    // A relative path replaces the last segment of its base, so an origin ending in /data-node
    // gives /gallery/name, not /data-node/gallery/name.
    const beside = (path: string) => new URL(path, request.origin).href;
    return {
      body: gallery.list().map(({ author, ...item }) => ({
        isObsolete: false,
        ...item,
        url: beside(`gallery/${item.name}`),
        image: beside(`media/albums/plugins/${item.name}.webp`),
        builtReadable: '14 March 2026',
        repository: getPageAddress(request, `Sources of ${item.title}`),
        homepage: getPageAddress(request, item.title),
        communityProfileName: author,
        communityProfileUrl: getPageAddress(request, `Profile of ${author}`),
      })),
    };
  },
});
