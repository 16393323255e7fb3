import { metrics } from '@kovraCore';
import { flushSync, mount, unmount } from 'svelte';
import { expect, onTestFinished, test } from 'vitest';
import { observationQuantities, ValueBox } from './index';

function show(value: number | null) {
  const target = document.body.appendChild(document.createElement('div'));
  const box = mount(ValueBox, { target, props: { config: observationQuantities.wind, value } });
  flushSync();
  onTestFinished(() => unmount(box).then(() => target.remove()));
  return { target, read: () => target.textContent.replace(/\s+/g, ' ').trim() };
}

test('a box shows every number, also 0, and follows the unit that any box switches', () => {
  metrics.wind.setMetric('kt');
  const [calm, fresh] = [show(0), show(10)];
  expect([calm, fresh, show(null), show(NaN)].map(({ read }) => read())).toEqual([
    'Wind: 0 kt',
    'Wind: 19 kt',
    '',
    '',
  ]);
  calm.target.querySelector('button')!.click();
  flushSync();
  expect(fresh.read()).toBe('Wind: 5 bft');
});
