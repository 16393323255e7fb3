import { readFile } from 'node:fs/promises';
import { extname, resolve, sep } from 'node:path';
import { cubeFaces, cubeMaps, type CubeFace, type CubeMapName } from '../maps/cubeMaps';
import { createTileStore } from '../maps/tileStore';
import { requireOwnOrigin } from '../server/origins';
import { RequestError, type Role, type Route } from '../server/routes';
import { getPageAddress } from './media/outsidePages';
import { runInWorker } from '../world/runInWorker';
import { drawProviderLogo } from '../sky/providers';

/**
 * An absolute path without a separator at its end; the check in the picture route adds one.
 */
const pictures = resolve(import.meta.dirname, '../../img');

const types: Record<string, string> = {
  '.css': 'text/css',
  '.dat': 'application/octet-stream',
  '.gif': 'image/gif',
  '.ico': 'image/x-icon',
  '.jpg': 'image/jpeg',
  '.png': 'image/png',
  '.svg': 'image/svg+xml',
  '.wav': 'audio/wav',
  '.webp': 'image/webp',
  '.woff2': 'font/woff2',
};

/** What the menu, the share sheet and the radar's logos link to. */
const ownPages = ['tutorials', 'business', 'embed', 'embed/*', 'facebook', 'x', 'instagram', 'lightning'];

/** To a stand-in for a page that is no part of the app. */
const leaveSite: Route = (request) => ({
  status: 302,
  headers: { location: getPageAddress(request, request.path.slice(1)) },
});

/** The web site: the pictures that the app also ships itself, and shared links, which lead into the app. */
export const webSite: Role = () => {
  /** What a test lets the start of the app fetch. */
  const patches = new Map<string, Buffer>();
  const getFace = createTileStore(32 * 1024 * 1024);

  return {
    'GET /patch/v9/:file': ({ params }) => {
      const body = patches.get(params.file!);
      if (!body) throw new RequestError(404, 'There is no patch');
      return { body, type: 'text/javascript' };
    },
    'PUT /patch/v9/:file': ({ params, body, headers }) => {
      // Comes before the patch is stored, so a request refused here changes nothing.
      requireOwnOrigin(headers);
      patches.set(params.file!, body);
      return {};
    },
    'GET /terms/:model': () => ({
      body: 'The storm tracks of the sample world are made up; no terms apply.',
    }),
    'GET /community': leaveSite,
    'GET /community/*': leaveSite,
    'GET /app/:platform': leaveSite,
    'GET /stations': leaveSite,
    ...Object.fromEntries(ownPages.map((page) => [`GET /${page}`, leaveSite])),
    'GET /*': ({ params, query }) => {
      // A parameter without a value stays a bare name: "?a=1&b=" becomes "a=1&b".
      const search = [...query].map(([name, value]) => (value ? `${name}=${value}` : name)).join('&');
      // encodeURI keeps "/", "?", "#" and "&" as they are, so the link holds its shape while
      // spaces and letters beyond ASCII are escaped for the header.
      return { status: 302, headers: { location: encodeURI(`/#/${params.rest}${search && `?${search}`}`) } };
    },
    'GET /img/cube/v1/:map/:file': async ({ params: { map, file }, path }) => {
      const [, level, face, suffix] = /^p(\d\d)_(\w\w)\.(\w+)$/.exec(file!) ?? [];
      // Only the table's own keys count, so an inherited name such as "toString" is no map.
      const known = Object.hasOwn(cubeMaps, map!) ? cubeMaps[map as CubeMapName] : undefined;
      const index = cubeFaces.indexOf(face as CubeFace);
      // The level is compared as a number, so "05" in the file name matches 5 in the list; indexOf
      // gives -1 for an unknown face.
      if (!known || suffix !== known.suffix || !known.levels.includes(Number(level)) || index < 0) {
        throw new RequestError(404, `There is no face "${file}" of a cube "${map}"`);
      }
      const draw = () =>
        runInWorker('drawCubeFace', index, map as CubeMapName, face as CubeFace, Number(level));
      return { body: await getFace(path, draw), type: types[`.${suffix}`], maxAgeSeconds: 86400 };
    },
    'GET /img/*': async ({ params }) => {
      // Drawn logos go first, so a file of the same name on disk is not read.
      const logo = drawProviderLogo(params.rest!);
      if (logo) return { body: logo, type: types['.svg'], maxAgeSeconds: 3600 };
      const file = resolve(pictures, params.rest!);
      // resolve has already folded any "..", so this tests the real target. Without the separator
      // a neighbour such as "img2" would pass as well.
      if (!file.startsWith(pictures + sep)) throw new RequestError(404, 'There is no such picture');
      try {
        return { body: await readFile(file), type: types[extname(file)], maxAgeSeconds: 3600 };
      } catch {
        // Whatever makes the reading fail, a directory included, is answered as a missing picture.
        throw new RequestError(404, `There is no picture "${params.rest}"`);
      }
    },
  };
};
