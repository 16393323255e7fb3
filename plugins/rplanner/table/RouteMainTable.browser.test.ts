/*
 * Mounts the route table and the phone calendar in a browser page and checks what a user can read
 * while stores change under them. The stores belong to their modules and outlast a test, so view,
 * speed switch and route are set before each mount. Where the table is tested, loadingTask holds
 * one trip and rpWaypoints another, so the figures tell which is shown.
 */
import { Calendar, trans, utils } from '@kovraCore';
import { mount, unmount } from 'svelte';
import { beforeAll, expect, onTestFinished, test } from 'vitest';
import { page } from 'vitest/browser';
import { formatCalendarTime } from '../../shared/time/timeline/index';
import type { RouteData } from '../model/loadRouteData';
import { loadingTask } from '../model/routeRequests';
import { rpSpeedEnabled, rpView, rpWaypoints } from '../model/routeStores';
import RouteMobileCalendar from '../time/RouteMobileCalendar.svelte';
import RouteMainTable from './RouteMainTable.svelte';

beforeAll(() => trans.loadLangFile('distance'));

/** The chart of a trip of 100 km, while another route and departure are on their way. */
function showFormer(view: RouteData['view'], former: Partial<RouteData>) {
  rpView.set(view);
  rpSpeedEnabled.set(true);
  rpWaypoints.set({ points: [], totalDistance: 900_000 });
  const route = { points: [], totalDistance: 100_000 };
  // The spread comes last, so a test can replace the start of 0 or add a forecast.
  loadingTask.set({ status: 'loading', data: { view, route, startTs: 0, ...former } });
  const table = mount(RouteMainTable, { target: document.body });
  onTestFinished(() => unmount(table));
}

test('the length of a route follows at once, and what is left of the former one goes', async () => {
  const distances = [0, 100_000];
  const elevations = [100, 700];
  const range = { min: 100, max: 700, gain: 600, loss: 0 };
  showFormer('elevation', {
    elevation: { distances, elevations, elevationsGraph: elevations, extremes: [], ...range },
  });
  // The ascent is 700 - 100 = 600. Waiting for it makes sure that the table is drawn before its
  // elements are read.
  await expect.element(page.getByText('600', { exact: true })).toBeVisible();
  const [length, ascent] = document.querySelectorAll('.info > *');
  expect(length!.textContent).toContain('900');
  await expect.poll(() => getComputedStyle(ascent!).opacity).toBe('0.4');
  const readVisibility = () =>
    [...document.querySelectorAll('.figure, .chart')].map((part) => getComputedStyle(part).visibility);
  await expect.poll(readVisibility).toEqual(Array(5).fill('hidden'));
  // Read last: once the other parts are hidden, full opacity here means that the length was
  // spared, not that fading had yet to begin.
  const { opacity, visibility } = getComputedStyle(length!);
  expect([opacity, visibility]).toEqual(['1', 'visible']);
});

test('on a phone, too, it can be read that a chart is outdated', async () => {
  await page.viewport(390, 844);
  document.documentElement.style.setProperty('--legend-width', '140px');
  // The root element outlives the unmounted table, so the property would reach later tests.
  onTestFinished(() => void document.documentElement.style.removeProperty('--legend-width'));
  showFormer('elevation', {});
  loadingTask.update((task) => ({ ...task, status: 'loaded', isOutdated: true }));
  const message = page.getByText(trans.t.RPLANNER_LOAD_FAILED);
  await expect.element(message).toBeVisible();
  const { left, top } = message.element().getBoundingClientRect();
  expect(left).toBeLessThan(140);
  // Text that something covers still counts as visible, so the topmost element one pixel inside
  // the corner must be the message itself.
  expect(document.elementFromPoint(left + 1, top + 1)).toBe(message.element());
});

test('whoever points at a chart reads when its own trip is there', async () => {
  const startTs = Calendar.getMidnight().getTime() + 9 * utils.tsHour;
  const endTs = startTs + 2 * utils.tsHour;
  const ref = new Date(startTs).toISOString();
  const minifest = { ref, dst: [[1, 0, 48]] as [number, number, number][] };
  const calendar = new Calendar({ productIdent: 'ecmwf', minifest, minimumHours: 0 });
  const forecast = { distances: [0, 100_000], bearings: [0, 0], timestamps: [startTs, endTs], data: {} };
  showFormer('boat', { startTs, endTs, calendar, forecast });
  const group = page.getByRole('group', { includeHidden: true });
  await expect.element(group).toBeInTheDocument();
  const chart = group.element();
  const { right } = chart.getBoundingClientRect();
  // The right edge stands for the end of the 100 km, reached at 11:00 after a start at 9:00.
  chart.dispatchEvent(new MouseEvent('mousemove', { clientX: right, bubbles: true }));
  await expect.element(page.getByText(formatCalendarTime(calendar, endTs))).toBeInTheDocument();
});

test('only a trip with a speed takes time', async () => {
  rpSpeedEnabled.set(true);
  rpWaypoints.set({ points: [], totalDistance: 100_000 });
  rpView.set('vfr');
  const calendar = mount(RouteMobileCalendar, { target: document.body });
  onTestFinished(() => unmount(calendar));
  // 100,000 m in 29 minutes is about 57 m/s: a stored speed, which the test does not set.
  await expect.element(page.getByText('duration: 0h 29m')).toBeVisible();
  rpView.set('elevation');
  await expect.element(page.getByText('duration')).not.toBeInTheDocument();
});
