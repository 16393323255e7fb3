/*
 * Runs the upload routes over HTTP against a sandbox server with a given start time. Two accounts
 * are registered first, and their tokens travel as ready query strings that `save` and `list`
 * append to the address. The tests share that server and its files, so what one test saves is
 * still there for the next unless it is deleted.
 */
import { expect, test } from 'vitest';
import { serveForTests } from '../../../server/serveForTests';

interface Listed {
  _id: string;
  type: string;
  contentUrl: string;
  thumbnailUrl: string;
}

const sandbox = await serveForTests('2026-01-10T09:40:00Z');
const service = `${sandbox}/data-node/imaker/uploads`;

async function register(username: string): Promise<string> {
  const wish = {
    username,
    email: `${username}@example.com`,
    password: 'Password1',
    passwordConfirm: 'Password1',
  };
  const answer = await fetch(`${sandbox}/account/api/register`, {
    method: 'POST',
    body: JSON.stringify(wish),
  });
  return `token2=${(await answer.json()).userInfo.token}`;
}

/**
 * Done while the module loads, because the table of `test.each` below already reads `ben`.
 */
const [anna, ben] = [await register('anna'), await register('ben')];

const file = {
  name: 'Mine',
  fileName: 'a.kml',
  type: 'kml',
  content: '<script>alert(1)</script>',
  openData: false,
};
const save = (token: string, changes = {}) =>
  fetch(`${service}?${token}`, { method: 'POST', body: JSON.stringify({ ...file, ...changes }) });
const list = async (query: string): Promise<Listed[]> =>
  (await (await fetch(`${service}?${query}`)).json()).uploads;
const listIds = async (query: string) => (await list(query)).map(({ _id }) => _id);

test('a private file is its owner’s, read by its link alone, and never run', async () => {
  // The body claims another author and a foreign avatar; the record read below must show neither.
  const { id } = await (await save(anna, { username: 'ben', avatar: 'https://other.example/' })).json();
  expect(id).toMatch(/^[\da-f]{32}$/);
  expect([await listIds(anna), await listIds(ben)]).toEqual([[id], []]);
  expect(await listIds('public=true')).not.toContain(id);

  const record = await (await fetch(`${service}/${id}`)).json();
  expect(record).toMatchObject({ username: 'anna', avatar: expect.stringContaining(sandbox) });
  // The record holds this address percent-encoded as a whole, so it has to be decoded before it
  // can be fetched.
  const content = await fetch(decodeURIComponent(record.contentUrl));
  expect([content.headers.get('content-type'), await content.text()]).toEqual([
    'text/plain; charset=utf-8',
    file.content,
  ]);

  const remove = async (token: string) =>
    (await fetch(`${service}?id=${id}&${token}`, { method: 'DELETE' })).status;
  // The calls run in this order, and the order matters: no account, then the wrong one, then the
  // owner, and at last the owner again, when the file is gone.
  expect([await remove(''), await remove(ben), await remove(anna), await remove(anna)]).toEqual([
    401, 403, 204, 404,
  ]);
  expect((await fetch(decodeURIComponent(record.contentUrl))).status).toBe(404);
});

// The limit is 5 × 1024 × 1024 = 5,242,880 bytes. One `x` fewer passes, while 2,621,440 times `ä`
// at two bytes each reaches it exactly and is refused, whatever `size` says.
test.each([
  ['a file just below 5 MiB', ben, { content: 'x'.repeat(5_242_879) }, 200],
  ['5 MiB', ben, { content: 'ä'.repeat(2_621_440), size: 1 }, 413],
  ['no account', '', {}, 401],
  ['no description', ben, { name: ' ' }, 400],
  ['another type', ben, { type: 'html' }, 400],
])('saving with %s', async (_, token, changes, status) => {
  expect((await save(token, changes)).status).toBe(status);
});

test('the public files come page by page, each once, with pictures', async () => {
  const pages = [await list('public=true')];
  // An empty page ends the loop and is counted in `pages`, so more than two pages means at least
  // two with files.
  while (pages.at(-1)!.length) pages.push(await list(`public=true&lastId=${pages.at(-1)!.at(-1)!._id}`));
  const all = pages.flat();
  expect(pages.length).toBeGreaterThan(2);
  expect(new Set(all.map(({ _id }) => _id)).size).toBe(all.length);
  expect(new Set(all.map(({ type }) => type))).toEqual(new Set(['gpx', 'kml', 'geojson']));
  expect((await fetch(all[2]!.thumbnailUrl)).headers.get('content-type')).toBe('image/jpeg');
});
