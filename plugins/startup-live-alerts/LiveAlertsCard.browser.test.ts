/*
 * Mounts the real card and hands it alerts through `onopen`, as the first step after mounting. The
 * first test reads badges, message, picture, dot and buttons from the page for several mixes of
 * alerts. The second moves a fake clock to see the card renew its text, outlive a failed request
 * and at last vanish.
 */
import { store } from '@kovraCore';
import { flushSync, mount, unmount } from 'svelte';
import { expect, onTestFinished, test, vi } from 'vitest';
import LiveAlertsCard from './LiveAlertsCard.svelte';

const storm = { type: 'storm', title: '⚡ Storm Alert', body: 'storm' };
const rain = { type: 'rain', title: '🌧️ Rain', body: 'rain' };
const cyclone = { type: 'hurricane', title: 'Cyclone', body: 'cyclone', lat: 15, lon: 170, stormId: 's1' };
const fog = { type: 'fog', title: 'Fog', body: 'fog' };
/**
 * The start of the picture's address is enough: it tells the layer, the size and whose latitude is
 * in the middle.
 */
const radarAtHome = 'radar/default/image?h=200&lat=47.000';

// In the first row the fog ranks last of four and falls off the three badges, and the cyclone
// keeps its badge but neither message nor picture, as storm and rain are nearer. In the second it
// stands alone, so the picture moves to its latitude 15 and the dot for the user's place goes.
test.each([
  [
    [fog, cyclone, rain, storm],
    'wind',
    'Storm Alert|Rain|Cyclone',
    'storm. rain',
    radarAtHome,
    true,
    ['Radar'],
  ],
  [
    [cyclone],
    'wind',
    'Cyclone',
    'cyclone',
    'satellite/blue/image?h=400&lat=15.000',
    false,
    ['Hurr. tracker'],
  ],
  [[fog], 'wind', 'Fog', 'fog', 'satellite/blue/image?h=400&lat=47.000', true, []],
  [[rain], 'radar', 'Rain', 'rain', radarAtHome, true, []],
] as const)('card %#', async (alerts, overlay, badges, message, picture, hasDot, buttons) => {
  // The overlay decides on the radar button: the rain row, with radar showing already, expects
  // none.
  await store.set('overlay', overlay);
  const card = mount(LiveAlertsCard, { target: document.body });
  onTestFinished(() => unmount(card));
  card.onopen({ alerts, coords: { lat: 47, lon: 8 } });
  // Svelte batches its updates, so the page must be flushed before it is read.
  flushSync();
  const read = (selector: string) =>
    [...document.querySelectorAll(selector)].map((found) => found.textContent.trim());

  expect(read('.badge').join('|')).toBe(badges);
  expect(document.querySelector('.message')!.lastChild!.textContent!.trim()).toBe(message);
  expect(document.querySelector<HTMLElement>('.startup-element__picture')!.style.backgroundImage).toContain(
    picture,
  );
  expect(Boolean(document.querySelector('.dot'))).toBe(hasDot);
  expect(read('.actions button')).toEqual(['Set notifications', ...buttons]);
});

test('a card that stays tells what comes now, and goes once nobody can say that', async () => {
  // `setTimeout` stays real, since `expect.poll` and `vi.waitFor` need it to go on.
  vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval', 'Date'] });
  onTestFinished(() => void vi.useRealTimers());
  const asked = vi
    .spyOn(globalThis, 'fetch')
    .mockImplementation(() => Promise.resolve(Response.json({ alerts: [{ ...rain, body: 'rain now' }] })));
  onTestFinished(() => asked.mockRestore());
  const card = mount(LiveAlertsCard, { target: document.body });
  onTestFinished(() => unmount(card));
  const minutesPass = (minutes: number) => vi.advanceTimersByTime(minutes * 60_000);
  const askedAt = Date.now();
  minutesPass(5);
  // `askedAt` makes these alerts five minutes old on arrival, so five more minutes bring them to
  // ten, when a new answer is expected.
  card.onopen({ alerts: [rain], coords: { lat: 47, lon: 8 }, askedAt });
  flushSync();
  const readMessage = () => document.querySelector('.message')?.lastChild?.textContent?.trim();

  minutesPass(5);
  await expect.poll(readMessage).toBe('rain now');
  // From here on requests fail. After 15 minutes the last good text must still stand; after 25 the
  // card must be gone.
  asked.mockImplementation(() => Promise.resolve(new Response(null, { status: 503 })));
  minutesPass(15);
  // Makes sure that a failed request has really been made before the text is checked.
  await vi.waitFor(() => expect(asked.mock.calls.length).toBeGreaterThan(1));
  expect(readMessage()).toBe('rain now');
  minutesPass(10);
  await expect.poll(readMessage).toBeUndefined();
});
