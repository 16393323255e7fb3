/*
 * Mounts popup components in a real document and checks the rows or text they render. Details come
 * straight from the tests, and each mounted popup is removed when its test ends.
 */
import { trans } from '@kovraCore';
import { mount, unmount, type Component } from 'svelte';
import { expect, onTestFinished, test, vi } from 'vitest';
import RadiosondePopup from './RadiosondePopup.svelte';
import SurfSpotPopup from './SurfSpotPopup.svelte';
import TidePopup from './TidePopup.svelte';
import WebcamPopup from './WebcamPopup.svelte';

const now = Date.now();
const seconds = Math.floor(now / 1000);
const icon = { icon: 'data:,', alt: 'Reef' };

function show(popup: Component<never>, detail: object): HTMLElement {
  const target = document.body.appendChild(document.createElement('div'));
  const mounted = mount(popup, { target, props: { id: '1', detail } as never });
  // The target goes only once unmounting is done, so that no popup is left in the page for a later
  // test.
  onTestFinished(() => unmount(mounted).then(() => target.remove()));
  return target;
}

// Each detail repeats a value: the time of two reports, the time of two tides, a whole icon.
test.each<[what: string, popup: Component<never>, detail: object, rows: string]>([
  [
    'two reports of one ascent',
    RadiosondePopup as Component<never>,
    { lastAscents: ['fm35', 'fm94'].map((format) => ({ format, time: now })) },
    '.ascent',
  ],
  [
    'two events at one time',
    TidePopup as Component<never>,
    { tides: [-60, 60, 60].map((later) => [seconds + later, 'HT', 1]) },
    '.tide-line + .tide-line',
  ],
  ['an icon twice', SurfSpotPopup as Component<never>, { icons: [icon, icon] }, '.icons img'],
])('%s: the popup shows both', (_, popup, detail, rows) => {
  // The tide selector matches only lines that directly follow another, so its three tides give two
  // matches.
  expect(show(popup, detail).querySelectorAll(rows)).toHaveLength(2);
});

test('a tide has the time of clocks that change before it', () => {
  // Paris changes from UTC+1 to UTC+2 at 01:00 UTC on 29 March 2026, two hours after this moment.
  // Only Date is faked; timers still run.
  vi.useFakeTimers({ toFake: ['Date'], now: Date.UTC(2026, 2, 28, 23) });
  onTestFinished(() => void vi.useRealTimers());
  // Hours past 24 roll into the next day: 30 is 06:00 UTC on the 29th, thus 8:00 in Paris, where
  // the fixed offset of 1 would give 7:00.
  const tides = [18, 30, 36].map((hour) => [Date.UTC(2026, 2, 28, hour) / 1000, 'HT', 1]);
  const popup = show(TidePopup as Component<never>, { tides, TZname: 'Europe/Paris', TZoffset: 1 });
  expect([...popup.querySelectorAll('.time')].map((time) => time.textContent.trim())).toEqual([
    ...['19:00', '8:00', '14:00'],
  ]);
});

test('a picture is of the present where the device’s clock is slow', () => {
  const popup = show(WebcamPopup as Component<never>, { address: 'data:,', updated: now + 150_000 });
  expect(popup.textContent.trim()).toBe(trans.t.NOW);
});
