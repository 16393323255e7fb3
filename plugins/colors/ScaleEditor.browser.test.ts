/*
 * Runs the scale editor on the app's own scales, metrics and stored colours, and checks what edits
 * do to the map's gradient, which texts are refused, and how typed values turn into units of the
 * data. The scales are shared, so each editor is opened on reloaded colours and the hook removes
 * those of wind afterwards. The last test also works with a registered user's account, which it
 * changes behind the editor's back.
 */
import {
  authParams,
  colors,
  http,
  idbInstances,
  metrics,
  store,
  trans,
  type NumericGradient,
  type Rgba,
} from '@kovraCore';
import { afterEach, beforeAll, expect, test, vi } from 'vitest';
import { registerUser } from '../../tests/support/sandboxUser';
import { ScaleEditor } from './ScaleEditor.svelte';
import { findStopUnit, readStopValue } from './scales';

const red: Rgba = [255, 0, 0, 255];
const green: Rgba = [0, 255, 0, 255];
const blue: Rgba = [0, 0, 255, 255];

beforeAll(async () => {
  authParams.init();
  await trans.loadLangFile('colors');
});

afterEach(async () => {
  vi.useRealTimers();
  await colors.wind.removeCustomColor();
});

async function openEditor() {
  await Promise.all([colors.wind.reloadCustomColor(), colors.temp.reloadCustomColor()]);
  // Must come before the editor is made, since its constructor selects the scale of the current
  // overlay.
  await store.set('overlay', 'wind');
  return new ScaleEditor();
}

test('a colour that still waits reaches its own stop, whatever comes next', async () => {
  const editor = await openEditor();
  vi.useFakeTimers();
  editor.import(JSON.stringify([0, 10, 20].map((value) => [value, [0, 0, 0, 255]])));
  const [first, second] = editor.stops.map(({ id }) => id) as [number, number];
  const readColors = () => colors.wind.getColorGradient().map(([, color]) => color);

  // Blue is painted at once and starts a rest of 500 ms. Red and green wait in the stops until one
  // repaint shows both.
  editor.setColor(first, blue);
  editor.setColor(first, red);
  editor.setColor(second, green);
  expect(readColors()[0]).toEqual(blue);
  vi.advanceTimersByTime(500);
  expect(readColors().slice(0, 2)).toEqual([red, green]);

  // The last repaint began another rest, so blue waits again. Moving the stop applies all stops at
  // once, and blue goes along to 30, now the last place.
  editor.setColor(first, blue);
  editor.setValue(first, 30);
  expect(colors.wind.getColorGradient().at(-1)).toEqual([30, blue]);

  editor.setColor(second, red);
  // Selecting another scale first flushes red to wind and clears the timer, so nothing lands on
  // temp later.
  editor.select(colors.temp);
  vi.advanceTimersByTime(500);
  expect(readColors()[0]).toEqual(red);
  expect(colors.temp.hasCustomColor()).toBe(false);
  vi.useRealTimers();
  // Edits change only what the map shows; without a call of save nothing is stored.
  expect(await idbInstances.customColorsIdb.hasKey('wind')).toBe(false);
});

// Broken JSON yields the parser's error, anything else the message for a wrong shape. 1e999 is
// valid JSON but is read as Infinity.
test.each([
  '',
  '{',
  '[]',
  '{"a":1}',
  '[[0,[1,2,3]]]',
  '[[0,[1,2,3,256]]]',
  '[["0",[1,2,3,4]]]',
  '[[1e999,[1,2,3,4]]]',
])('the text "%s" is refused', async (text) => {
  expect((await openEditor()).import(text)).toBeTruthy();
  expect(colors.wind.hasCustomColor()).toBe(false);
});

test('an imported scale may name its stops in any order', async () => {
  const editor = await openEditor();
  editor.import(JSON.stringify([20, 0, 10].map((value) => [value, red])));
  expect(colors.wind.getColorGradient()).toEqual([0, 10, 20].map((value) => [value, red]));
});

test('the only stop stays, and still gives every value a colour', async () => {
  const editor = await openEditor();
  editor.import('[[5,[255,255,255,255]]]');
  editor.removeStop(editor.stops[0]!.id);
  expect([0, 5, 9].map((value) => colors.wind.color(value))).toEqual(Array(3).fill('rgb(255,255,255)'));
});

// Beaufort is too coarse for stops, so wind is typed in knots: 10 kt are 5.144 m/s. The comma in
// "1,013" groups thousands, while "1013,25" and "0,125" do not fit that pattern and have decimals.
// Number would accept "Infinity", but only finite results pass.
test.each([
  ['wind', 'bft', 'kt', '10', 5.144],
  ['temp', '°F', '°F', '−40', 233.15],
  ['pressure', 'hPa', 'hPa', '1013,25', 101_325],
  ['clouds', 'rules', '%', '50', 50],
  ['wind', 'm/s', 'm/s', 'ten', undefined],
  ['pressure', 'hPa', 'hPa', 'Infinity', undefined],
  ['pressure', 'hPa', 'hPa', '1,013', 101_300],
  ['waves', 'm', 'm', '0,125', 0.125],
  ['wind', 'm/s', 'm/s', ' ', undefined],
] as const)('%s in %s is typed in %s: "%s" is %s', (ident, chosen, unit, text, expected) => {
  const metric = metrics[ident];
  metric.setMetric(chosen, true);
  expect(findStopUnit(metric)).toBe(unit);
  expect(readStopValue(text, metric, { min: 0, max: 100 })).toEqual(expected && expect.closeTo(expected, 2));
});

// A record may hold the user's own gradient beside the palette's; then `own` is the one to be
// shown, blue and not green.
test.each<[string, elsewhere: { gradient: NumericGradient; own?: NumericGradient }]>([
  ['beside the palette', { gradient: [[0, green]], own: [[0, blue]] }],
  ['in place of the palette', { gradient: [[0, blue]] }],
])('to load the default brings back what another device has saved %s', async (_, elsewhere) => {
  await registerUser();
  const { customColorsIdb } = idbInstances;
  // What the user of the test before has left goes.
  await customColorsIdb.loadFromCloud();
  await customColorsIdb.put('wind', { id: 'wind', gradient: [[0, green]], own: [[0, red]] });
  const editor = await openEditor();
  // Writes straight to the account, so the local store still holds red when the default is loaded.
  const changeElsewhere = (id: string, data: object) =>
    http.put(`${customColorsIdb.apiEndpoint}/${id}`, { data: { id, ...data } });
  await changeElsewhere('wind', elsewhere);
  // The editor is on wind, yet the colours of temp must be fetched anew as well.
  await changeElsewhere('temp', { gradient: [[0, blue]] });
  await editor.loadDefault();
  for (const shown of [editor.gradient, colors.wind.getColorGradient(), colors.temp.getColorGradient()])
    expect(shown).toEqual([[0, blue]]);
  const { data } = await http.get<unknown>(`${customColorsIdb.apiEndpoint}?storeTs=0`, { cache: false });
  expect(JSON.stringify(data)).not.toContain(JSON.stringify(red));
  // The common hook removes only the colours of wind.
  await colors.temp.removeCustomColor();
});
