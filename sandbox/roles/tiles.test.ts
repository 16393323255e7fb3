/*
 * Asks the tile role for place names and for addresses it must refuse, directly through its
 * compiled routes. No tile is drawn here, as the refusals come before any drawing.
 */
import { expect, test } from 'vitest';
import { createContext } from '../server/createContext';
import type { LabelRow } from '../maps/labels';
import { compileRoutes, matchRoute, RequestError, type SandboxRequest } from '../server/routes';
import { tiles } from './tiles';

const now = () => Date.UTC(2026, 5, 1);
const routes = compileRoutes(tiles(createContext(now)));

async function get(path: string) {
  const match = matchRoute(routes, 'GET', path.split('/').slice(1));
  if (!match) throw new Error(`No route for ${path}`);
  // The query is always empty, so languages have to come from the path.
  return match.route({ path, params: match.params, query: new URLSearchParams() } as SandboxRequest);
}

test('place names come in the language asked for and only from their own tile', async () => {
  const read = async (path: string) => (await get(path)).body as LabelRow[];
  const names = async (path: string) => (await read(path)).map(([, name]) => name);
  expect(await names('/labels/v2.1/de/5/17/10.json')).toContain('Prag');
  expect(await names('/labels/v2.1/ja/5/17/10.json')).toContain('プラハ');
  // The neighbouring tile must not repeat the name, or it would appear twice on the map.
  expect(await names('/labels/v2.1/de/5/16/10.json')).not.toContain('Prag');
  const [id, , kind, lon, lat] = (await read('/labels/v2.1/en/5/17/10.json')).find(
    ([, name]) => name === 'Prague',
  )!;
  // The id is made of the place's own coordinates, latitude first.
  expect([id, kind]).toEqual([`${lat}/${lon}`, 'city-1']);
});

// At zoom 3 columns run from 0 to 7, so 8 is just outside; the others have a column that is no
// number and a zoom far too deep.
test.each([
  '/tiles/v11.2/darkmap/3/8/0.png',
  '/tiles/v11.2/darkmap/3/x/0.png',
  '/labels/v2.1/en/40/0/0.json',
])('%s is refused', async (path) => {
  await expect(get(path)).rejects.toThrow(RequestError);
});
