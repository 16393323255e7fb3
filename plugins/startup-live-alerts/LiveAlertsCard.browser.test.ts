import { store } from '@kovraCore';
import { flushSync, mount, unmount } from 'svelte';
import { expect, onTestFinished, test } from 'vitest';
import LiveAlertsCard from './LiveAlertsCard.svelte';

const storm = { type: 'storm', title: '⚡ Storm Alert', body: 'storm' };
const rain = { type: 'rain', title: '🌧️ Rain', body: 'rain' };
const cyclone = { type: 'hurricane', title: 'Cyclone', body: 'cyclone', lat: 15, lon: 170, stormId: 's1' };
const fog = { type: 'fog', title: 'Fog', body: 'fog' };
const radarAtHome = 'radar/default/image?h=200&lat=47.000';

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
  await store.set('overlay', overlay);
  const card = mount(LiveAlertsCard, { target: document.body });
  onTestFinished(() => unmount(card));
  card.onopen({ alerts, coords: { lat: 47, lon: 8 } });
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
