/*
 * Mounts the range editor in a real browser and checks what it stores and shows as the wind's unit
 * changes. Keys are sent to the slider's handles, and the range is read back through the bound
 * property. Units are shared between the tests, so each sets the one it needs.
 */
import { metrics, trans } from '@kovraCore';
import { flushSync, mount, unmount } from 'svelte';
import { expect, onTestFinished, test } from 'vitest';
import RangeEditor from './RangeEditor.svelte';
import { rangeScales } from './rangeScales';

test('in Beaufort a range that is changed holds the whole of the forces that it names', async () => {
  await trans.loadLangFile('alerts');
  metrics.wind.setMetric('bft');
  let range = { from: 19, to: 19.5 };
  const props = {
    get range() {
      return range;
    },
    set range(chosen) {
      range = chosen;
    },
    scale: rangeScales.wind,
    label: 'Wind',
  };
  const target = document.body.appendChild(document.createElement('div'));
  const editor = mount(RangeEditor, { target, props });
  flushSync();
  onTestFinished(() => unmount(editor).then(() => target.remove()));
  // Opening the editor alone must not widen a stored range.
  expect(range).toEqual({ from: 19, to: 19.5 });

  const press = (handle: 'lower' | 'upper', key: string) =>
    target.querySelector(`.noUi-handle-${handle}`)!.dispatchEvent(new KeyboardEvent('keydown', { key }));
  // Both ends lay within force 8. The upper one moves to force 9, so the range now runs from the
  // start of 8, 17.2, to just below 10, 24.5 - 0.01.
  press('upper', 'ArrowRight');
  expect(range).toEqual({ from: 17.2, to: 24.49 });
  expect(rangeScales.wind.describe(range)).toContain('<b>8</b> - <b>9</b> bft');

  metrics.wind.setMetric('m/s');
  press('upper', 'ArrowRight');
  expect(range).toEqual({ from: 17.2, to: 25.5 });

  metrics.wind.setMetric('bft');
  // Force 12 has no next force to end at, so the track's last tick, 40, stands in.
  press('upper', 'End');
  press('lower', 'Home');
  expect(range).toEqual({ from: 0, to: 40 });
});

test('a range and its track follow the unit that the legend on the map switches', async () => {
  await trans.loadLangFile('alerts');
  const target = document.body.appendChild(document.createElement('div'));
  const props = { range: { from: 5, to: 10 }, scale: rangeScales.wind, label: 'Wind' };
  const editor = mount(RangeEditor, { target, props });
  flushSync();
  onTestFinished(() => unmount(editor).then(() => target.remove()));
  metrics.wind.setMetric('km/h');
  flushSync();
  const [range, ticks] = ['p', '.ticks'].map((part) => target.querySelector(part)!.textContent);
  expect(range!.match(/\d+|km.*/g)).toEqual(['18', '36', 'km/h']);
  // The ticks 0, 5, 10 and 40 m/s, each times 3.6.
  expect(ticks).toBe('0km/h18km/h36km/h144km/h');
});
