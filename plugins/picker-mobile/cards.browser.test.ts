/*
 * Mounts each card in a real page and compares its text before and after a setting changes, so a
 * card that reads its settings only once fails. Two further tests give the tide card events on
 * both sides of a clock change, and no events at all. Metrics and store are shared by the tests,
 * so a setting made in one case stays for the next.
 */
import { metrics, store } from '@kovraCore';
import { flushSync, mount, unmount, type Component } from 'svelte';
import { expect, onTestFinished, test, vi } from 'vitest';
import PickerFireCard from './PickerFireCard.svelte';
import PickerRadiosondeCard from './PickerRadiosondeCard.svelte';
import PickerTideCard from './PickerTideCard.svelte';

const midnight = new Date().setUTCHours(0, 0, 0, 0) / 1000;
/**
 * Events at midnight UTC on three successive days; with an offset of 9.5 hours each falls at 9:30
 * local time.
 */
const tides = [0, 24, 48].map((hours) => [midnight + hours * 3600, 'HT', 1]);

interface Case {
  name: string;
  card: Component<never>;
  data: object;
  change: () => unknown;
  before: string;
  after: string;
}

test.each<Case>([
  {
    name: 'a balloon’s start',
    card: PickerRadiosondeCard as Component<never>,
    data: { name: 'Payerne', elevation: 500 },
    // 500 m × 3.2808 is about 1,640 ft.
    change: () => metrics.elevation.setMetric('ft'),
    before: '500m',
    after: '1,640ft',
  },
  {
    name: 'a fire',
    card: PickerFireCard as Component<never>,
    data: { lat: 40, lon: 22, fireData: { frp: 5, fireArea: 2, scanDate: 0 } },
    // 2 km² is 200 ha, and 200 × 2.471 is about 494 acres.
    change: () => metrics.area.setMetric('acres'),
    before: '2 km²',
    after: '494 acres',
  },
  {
    name: 'a tide',
    card: PickerTideCard as Component<never>,
    data: { tides, TZoffset: 9.5 },
    change: () => store.set('hourFormat', '12h'),
    before: '9:30',
    after: '9:30 AM',
  },
])('the card of $name follows the settings while it is open', ({ card, data, change, before, after }) => {
  const mounted = mount(card, { target: document.body, props: { data } as never });
  onTestFinished(() => unmount(mounted));
  const text = () => document.body.textContent;
  expect(text()).toContain(before);
  // Since "9:30 AM" also contains "9:30", only this check shows that the change brings the new
  // text.
  expect(text()).not.toContain(after);
  change();
  // Svelte batches updates of the page; without the flush the old text would still stand.
  flushSync();
  expect(text()).toContain(after);
});

test('a tide has the time of clocks that change before it', () => {
  vi.useFakeTimers({ toFake: ['Date'], now: Date.UTC(2026, 2, 28, 23) });
  store.set('hourFormat', '24h');
  // Paris moves from UTC+1 to UTC+2 at 01:00 UTC on 29 March. Hour 18 gives 19:00, but hour 30 is
  // 06:00 UTC the next day and gives 8:00, where the fixed offset of 1 would give 7:00.
  const events = [18, 30, 36].map((hour) => [Date.UTC(2026, 2, 28, hour) / 1000, 'HT', 1]);
  const data = { tides: events, TZname: 'Europe/Paris', TZoffset: 1 };
  const card = mount(PickerTideCard, { target: document.body, props: { data, type: 'tide' } as never });
  onTestFinished(() => (vi.useRealTimers(), unmount(card)));
  expect([...document.querySelectorAll('.entry b')].map((time) => time.textContent)).toEqual([
    ...['19:00', '8:00', '14:00'],
  ]);
});

test('a tide station without events says so', () => {
  const card = mount(PickerTideCard, {
    target: document.body,
    props: { data: { name: 'Brest', tides: null }, type: 'tide' } as never,
  });
  onTestFinished(() => unmount(card));
  expect(document.body.textContent).toContain('No tide observations available');
});
