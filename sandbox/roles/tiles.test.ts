import { createCanvas, loadImage } from '@napi-rs/canvas';
import { expect, test } from 'vitest';
import { createAccounts } from '../accounts';
import type { LabelRow } from '../maps/labels';
import { compileRoutes, matchRoute, RequestError, type SandboxRequest } from '../routes';
import { tiles } from './tiles';

const now = () => Date.UTC(2026, 5, 1);
const routes = compileRoutes(tiles({ now, accounts: createAccounts(now) }));

async function get(path: string) {
  const match = matchRoute(routes, 'GET', path.split('/').slice(1));
  if (!match) throw new Error(`No route for ${path}`);
  return match.route({ path, params: match.params, query: new URLSearchParams() } as SandboxRequest);
}

/** Alpha of a tile's picture at points given as shares of its width and height. */
async function readAlpha(path: string, points: [number, number][]): Promise<number[]> {
  const picture = await loadImage((await get(path)).body as Buffer);
  const canvas = createCanvas(picture.width, picture.height);
  const context = canvas.getContext('2d');
  context.drawImage(picture, 0, 0);
  return points.map(([x, y]) => context.getImageData(x * picture.width, y * picture.height, 1, 1).data[3]!);
}

test.each([
  [
    'the sea and land behind a shore',
    '5/15/11',
    [
      [0.2, 0.5],
      [0.9, 0.05],
    ],
    [0, 255],
  ],
  [
    'a tile without a shore',
    '8/138/86',
    [
      [0.1, 0.1],
      [0.9, 0.9],
    ],
    [255, 255],
  ],
  ['a lake', '8/65/89', [[0.78, 0.31]], [0]],
] as [string, string, [number, number][], number[]][])(
  'the land mask shows %s',
  async (_, path, points, alphas) => {
    expect(await readAlpha(`/tiles/v11.2/grayland/${path}.png`, points)).toEqual(alphas);
  },
);

test('place names come in the language asked for and only from their own tile', async () => {
  const read = async (path: string) => (await get(path)).body as LabelRow[];
  const names = async (path: string) => (await read(path)).map(([, name]) => name);
  expect(await names('/labels/v2.1/de/5/17/10.json')).toContain('Prag');
  expect(await names('/labels/v2.1/ja/5/17/10.json')).toContain('プラハ');
  expect(await names('/labels/v2.1/de/5/16/10.json')).not.toContain('Prag');
  const [id, , kind, lon, lat] = (await read('/labels/v2.1/en/5/17/10.json')).find(
    ([, name]) => name === 'Prague',
  )!;
  expect([id, kind]).toEqual([`${lat}/${lon}`, 'city-1']);
});

test.each([
  '/tiles/v11.2/darkmap/3/8/0.png',
  '/tiles/v11.2/darkmap/3/x/0.png',
  '/labels/v2.1/en/40/0/0.json',
])('%s is refused', async (path) => {
  await expect(get(path)).rejects.toThrow(RequestError);
});

test.each([
  ['/v1/maptiles/outdoor/256/12/2134/1440/', 'image/webp', 256],
  ['/v1/maptiles/winter/256@2x/12/2134/1440/', 'image/webp', 512],
  ['/tiles/ortho/v1.0/12/12-2134-1440.jpg', 'image/jpeg', 256],
])('%s is a picture', async (path, type, size) => {
  const answer = await get(path);
  expect(answer.type).toBe(type);
  expect((await loadImage(answer.body as Buffer)).width).toBe(size);
});
