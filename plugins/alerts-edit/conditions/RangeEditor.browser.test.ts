import { metrics, trans } from '@kovraCore';
import { flushSync, mount, unmount } from 'svelte';
import { expect, onTestFinished, test } from 'vitest';
import RangeEditor from './RangeEditor.svelte';
import { rangeScales } from './rangeScales';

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
  expect(ticks).toBe('0km/h18km/h36km/h144km/h');
});
