/*
 * Tests when the list of forecast models folds up again. Time is faked, so waits of 20 seconds
 * pass at once, and the pointer is moved on and off a neighbouring button to tell leaving the list
 * from leaving the controls as a whole.
 */
import { store, trans } from '@kovraCore';
import { mount, unmount } from 'svelte';
import { expect, onTestFinished, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import ProductSwitch from './ProductSwitch.svelte';

test('all models stay in sight until the pointer has left the controls, which folding moves', async () => {
  await trans.loadLangFile('menu');
  store.set('visibleProducts', ['ecmwf', 'gfs', 'icon', 'iconEu', 'nems']);
  store.set('availProducts', ['ecmwf', 'gfs', 'icon', 'iconEu', 'nems']);
  const target = document.createElement('div');
  // Shares the container with the switch, so a pointer on it is still within the controls.
  target.innerHTML = '<button>Another control</button>';
  document.body.append(target);
  const controls = mount(ProductSwitch, { target });
  // Timeouts alone are faked; the other clocks run on.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  onTestFinished(async () => {
    vi.useRealTimers();
    await unmount(controls);
    target.remove();
  });
  const models = page.getByRole('group', { name: 'Forecast model' }).getByRole('button');
  // The asynchronous variant lets promises settle between timers, so the page can update before
  // the buttons are counted.
  const countAfter = async (ms: number) => {
    await vi.advanceTimersByTimeAsync(ms);
    return models.elements().length;
  };
  await page.getByText('2 more').click();
  expect(await countAfter(0)).toBe(5);

  // The focus has gone elsewhere, the pointer has not.
  (document.activeElement as HTMLElement).blur();
  expect(await countAfter(20_000)).toBe(5);
  const other = page.getByRole('button', { name: 'Another control' });
  await userEvent.hover(other);
  expect(await countAfter(20_000)).toBe(5);
  await userEvent.unhover(other);
  // Folded, there are three models and the button for the two others, which makes four.
  expect(await countAfter(20_000)).toBe(4);
});
