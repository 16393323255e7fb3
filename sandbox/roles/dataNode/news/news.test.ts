/*
 * Checks news, claps and live alerts over HTTP against a sandbox with a fixed clock. What the
 * services say is compared with weatherAt or with each other, so no forecast values are written
 * down here. The clap test registers an account of its own and signs its requests with the token
 * it gets.
 */
import { expect, test } from 'vitest';
import { serveForTests } from '../../../server/serveForTests';
import { weatherAt } from '../../../world/weatherAt';

const clock = '2026-09-10T09:40:00Z';
const sandbox = await serveForTests(clock);

const send = (path: string, method = 'GET', body?: object) =>
  fetch(`${sandbox}/data-node${path}`, { method, body: body && JSON.stringify(body) });
const get = async (path: string) => (await send(path)).json();

test('the news tell of the weather that the world has', async () => {
  const pages = await Promise.all(
    [0, 1, 2, 3].map((page) => get(`/articles/related?page=${page}&pagination=10`)),
  );
  // There are 25 articles: two full pages, a rest of five, and a page past the end that is empty.
  expect(pages.map(({ length }) => length)).toEqual([10, 10, 5, 0]);
  const { title, coverPhoto } = await get('/articles/startup/article');
  // The photo's address carries latitude, longitude and the time in hours since 1970, which is
  // enough to ask the world for the same weather.
  const [lat, lon, hours] = /wind,(.+)\.jpg/.exec(coverPhoto.src)![1]!.split(',').map(Number);
  const { gust } = weatherAt({ lat: lat!, lon: lon!, ts: hours! * 3_600_000 });
  // The factor 3.6 turns metres per second into the km/h of the title, and the tolerance leaves
  // room for its rounding.
  expect(Math.abs(Number(/(\d+) km\/h/.exec(title)![1]) - gust * 3.6)).toBeLessThan(2);
  expect((await fetch(`${coverPhoto.src}?w=200`)).headers.get('content-type')).toBe('image/jpeg');
});

test('a clap counts once an account, and needs one', async () => {
  const wish = {
    username: 'ada',
    email: 'ada@example.com',
    password: 'Password1',
    passwordConfirm: 'Password1',
  };
  const account = await fetch(`${sandbox}/account/api/register`, {
    method: 'POST',
    body: JSON.stringify(wish),
  });
  const own = `?token2=${(await account.json()).userInfo.token}`;
  const article = `/articles/${(await get('/articles/startup/article')).id}`;
  const before = await get(`${article}/interactions`);
  expect((await send(`${article}/upvote`, 'POST')).status).toBe(401);
  // Two claps from one account must raise the count by only one.
  for (let i = 0; i < 2; i++) await send(`${article}/upvote${own}`, 'POST');
  const upvotes = before.upvotes + 1;
  expect(await get(`${article}/interactions${own}`)).toEqual({ upvotes, hasUpvoted: true, postcount: 30 });
  expect(await get(`${article}/interactions`)).toMatchObject({ upvotes, hasUpvoted: false });
});

test("a live alert names the tracker's storm", async () => {
  const [{ id, lat, lon }] = (await get('/tc/v2/storms')).storms;
  // One degree of latitude north of the storm is about 111 km, the distance expected below.
  const { alerts } = await get(`/notif/v1/live-alerts/${lat + 1}/${lon}`);
  expect(alerts).toContainEqual(
    expect.objectContaining({ type: 'hurricane', stormId: id, lat, lon, distanceKm: 111 }),
  );
});
