/*
 * Asks the webcam routes of a sandbox set to 22:00 UTC, when the newest picture of an Alpine
 * camera is a dark one and the daylight picture must be an older one.
 */
import { expect, test } from 'vitest';
import { serveForTests } from '../../../server/serveForTests';

const address = `${await serveForTests('2026-01-10T22:00:00Z')}/data-node/webcams`;

// eslint-disable-next-line @typescript-eslint/no-explicit-any
const get = async (path: string): Promise<any> => (await fetch(address + path)).json();
const listIds = ({ cams }: { cams: { id: number }[] }) => cams.map(({ id }) => id);

test('the list is cut into pages, and holds what suits the place', async () => {
  const alps = '/v2.0/list?nearby=46.7,8&radius=250&order=popularity';
  // Entries 25 to 44 are asked for twice, at the end of a long page and as a page of their own,
  // and must agree.
  const [all, second] = await Promise.all([get(`${alps}&limit=45`), get(`${alps}&limit=20&offset=25`)]);
  expect(all.total).toBeGreaterThan(45);
  expect(listIds(second)).toEqual(listIds(all).slice(25));
  expect((await get('/v2.0/list?nearby=46.7,8&radius=50&category=mountain')).total).toBeGreaterThan(3);
  expect((await get('/v2.0/list?nearby=52.4,5&radius=50&category=mountain')).total).toBe(0);
  // Far out at sea the list is empty, which is no error.
  expect(await get('/v2.0/list?nearby=40,-40&radius=250')).toEqual({ total: 0, cams: [] });
  expect((await fetch(`${address}${alps}&offset=-1`)).status).toBe(400);
});

test("at night the daylight picture is the afternoon's, and the archive ends before the current picture", async () => {
  const { lastUpdate, lastDaylight } = await get('/v2.0/detail/94891');
  expect(new Date(lastDaylight).toISOString()).toMatch(/^2026-01-10T1[3-5]/);
  const frames = await get('/v3.0/archive/94891?archiveType=day');
  expect(lastUpdate - frames.at(-1).timestamp).toBeGreaterThan(0);
  // With no digits `toBeCloseTo` allows half an hour either way.
  expect((lastUpdate - frames[0].timestamp) / 3_600_000).toBeCloseTo(24, 0);
});
