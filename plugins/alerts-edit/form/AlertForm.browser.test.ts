/*
 * Follows an alert through the editor's form: made from a place or a stored alert, judged,
 * described and turned back into what is stored. Two tests mount the step that edits the
 * notification's text, as that text depends on what the user typed before. Language files are
 * loaded first, since expected texts are compared with translations. Units are shared by all tests
 * and stay as the last one left them.
 */
import { metrics, trans } from '@kovraCore';
import { flushSync, mount, unmount } from 'svelte';
import { beforeAll, expect, test } from 'vitest';
import { page } from 'vitest/browser';
import type { AlertRecord } from '../../shared/alerts/alert-record/index';
import { rangeScales } from '../conditions/rangeScales';
import CustomizationStep from '../steps/CustomizationStep.svelte';
import { alertAutoDescription } from './alertAutoDescription';
import { alertFormFromAlert, alertFromForm, alertValidationErrors } from './AlertForm';
import { loadAlertForm, writePlace } from './loadAlertForm';

const createForm = () => alertFormFromAlert({ lat: 50, lon: 14 });

beforeAll(() => Promise.all([trans.loadLangFile('alerts'), trans.loadLangFile('livealerts')]));

test('a new alert is named, judged, described and written', () => {
  const { t } = trans;
  metrics.temp.setMetric('°C');
  metrics.wind.setMetric('kt');
  const form = createForm();
  const { wind, temperature, time } = form.conditions;
  expect(form.locationName).toBe('50.000, 14.000');
  // The time condition is active from the start, but does not count as weather.
  expect(alertValidationErrors(form)).toEqual([t.ALERT_VALIDATION_FORECAST_PICK_CONDITION]);
  wind.active = temperature.active = true;
  // A wind without directions is incomplete, while a temperature needs nothing more.
  expect(alertValidationErrors(form)).toEqual([t.ALERT_VALIDATION_FORECAST_INCOMPLETE]);
  wind.value.directions = ['N', 'NE'];
  expect(alertAutoDescription(form)).toBe('Temperature: 10 - 35 °C; Wind: 10 - 23 kt, directions: N,NE');
  // The order is that of the kinds, not that in which they were switched on.
  expect(alertFromForm(form).conditions?.map(({ type }) => type)).toEqual(['temperature', 'time', 'wind']);

  // No days make the time invalid, which shows only while the time is judged too.
  time.value.days = [];
  expect([alertValidationErrors(form).length, alertValidationErrors(form, false).length]).toEqual([1, 0]);
});

test('a new alert holds the whole of the forces that it names', () => {
  metrics.wind.setMetric('bft');
  const { wind } = createForm().conditions;
  // The default of 5 to 12 m/s covers forces 3 to 6, so it is widened to their outer bounds as the
  // form is created.
  expect(wind.value.rangeWindMetersPerSecond).toEqual({ from: 3.3, to: 13.89 });
  metrics.wind.setMetric('kt');
});

test('the address of a new alert leads to its place', async () => {
  const place = { lat: 47.37, lon: -8.54 };
  expect(await loadAlertForm({ action: 'new', id: writePlace(place) })).toMatchObject(place);
});

test('the text of a notification stays as it was written when the user comes back to it', async () => {
  const form = createForm();
  form.conditions.freshSnow.active = true;
  const texts = [];
  for (const text of ['Powder!', '']) {
    const step = mount(CustomizationStep, { target: document.body, props: { form } });
    flushSync();
    // Read before the field is filled, so the second pass sees what the first one typed: "Powder!"
    // and not a new automatic text.
    texts.push(form.description);
    await page.getByLabelText('Notification text').fill(text);
    await unmount(step);
  }
  expect(texts).toEqual([expect.stringContaining('New snow: '), 'Powder!']);
});

test('the text of a notification follows the unit that the legend on the map switches', async () => {
  const form = createForm();
  form.conditions.wind.active = true;
  metrics.wind.setMetric('kt');
  const step = mount(CustomizationStep, { target: document.body, props: { form } });
  flushSync();
  metrics.wind.setMetric('m/s');
  flushSync();
  expect(form.description).toContain('Wind: 5 - 12 m/s');
  await unmount(step);
});

// Of two rainfall conditions the first counts. The unknown "fog", the field `odd` and the id are
// dropped. A stored alert without a time gets one that spans all days from 1 to 15, not the
// narrower default of a new alert.
test('an edit keeps what the editor knows, drops the rest and leaves the stored alert alone', () => {
  const rain = { type: 'rainfall', rangeMillimeters: { from: 1, to: 2 }, hours: 3 };
  const stored = {
    id: 'a',
    type: 'forecast',
    lat: 1,
    lon: 2,
    priority: 7,
    odd: true,
    conditions: [rain, { ...rain, hours: 6 }, { type: 'fog' }],
  };
  expect(() => alertFormFromAlert({ ...stored, type: 'tide' } as unknown as AlertRecord)).toThrow('type');
  const form = alertFormFromAlert(stored as unknown as AlertRecord);
  expect(alertFromForm(form)).toEqual({
    type: 'forecast',
    lat: 1,
    lon: 2,
    priority: 7,
    model: null,
    conditions: [rain, expect.objectContaining({ type: 'time', rangeDays: { from: 1, to: 15 } })],
  });
  // The form holds a deep copy, so a change to it must not reach the stored object.
  form.conditions.rainfall.value.rangeMillimeters.to = 9;
  expect(rain.rangeMillimeters.to).toBe(2);

  form.type = 'live';
  form.services = { cap: { enabled: true }, storms: { enabled: false }, rain: { enabled: true } };
  // Conditions and model belong to forecasts only, so neither is written for a live alert.
  expect(alertFromForm(form)).toEqual({ type: 'live', lat: 1, lon: 2, priority: 7, services: form.services });
  expect(alertAutoDescription(form)).toBe('Heavy rain, CAP');
});

// A missing end opens to the track's first tick, 213, and not to the default of 283.15. A range
// that is null as a whole gets the default, which is 5 to 12 only while the unit is not Beaufort.
// Null entries in lists are skipped.
test('what an alert lacks of a condition has its default, and a range without an end is open there', () => {
  const conditions = [
    null,
    { type: 'temperature', rangeKelvin: { from: null, to: 270 } },
    { type: 'wind', rangeWindMetersPerSecond: null, directions: ['N', null] },
  ];
  const stored = { id: 'a', type: 'forecast', lat: 1, lon: 2, conditions } as unknown as AlertRecord;
  const { temperature, wind } = alertFormFromAlert(stored).conditions;
  expect(temperature.value.rangeKelvin).toEqual({ from: 213, to: 270 });
  expect(wind.value).toMatchObject({ rangeWindMetersPerSecond: { from: 5, to: 12 }, directions: ['N'] });
});

// Inches keep one decimal, as 10 mm would otherwise read as 0: 10 / 25.4 is 0.39, written 0.4.
test.each([
  ['rainfall', 'rain', 'in', { from: 10, to: 20 }, '<b>0.4</b> to <b>0.8</b>in'],
  ['rainfall', 'rain', 'mm', { from: 10, to: 20 }, '<b>10</b> to <b>20</b>mm'],
  ['temperature', 'temp', '°F', { from: 283.15, to: 308.15 }, '<b>50</b> - <b>95</b> \u200e°F'],
] as const)('a range of %s reads in the unit %s %s', (kind, metric, unit, range, text) => {
  metrics[metric].setMetric(unit);
  expect(rangeScales[kind].describe(range)).toContain(text);
});
