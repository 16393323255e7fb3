/*
 * Mounts the checkbox in the page and compares what it shows with the store and with the calls of
 * its callback. Changes are flushed before they are read, as Svelte updates the page later
 * otherwise.
 */
import { store } from '@kovraCore';
import { createRawSnippet, flushSync, mount, unmount } from 'svelte';
import { expect, test } from 'vitest';
import { Checkbox } from './index';

const children = createRawSnippet(() => ({ render: () => '<span>Particles</span>' }));

test('a bound checkbox and its setting follow each other', () => {
  const changes: boolean[] = [];
  store.set('particlesAnim', 'off');
  const component = mount(Checkbox, {
    target: document.body,
    props: {
      bindStore: 'particlesAnim',
      onOffValues: ['on', 'off'],
      onChange: (checked) => changes.push(checked),
      children,
    },
  });
  const element = document.querySelector<HTMLElement>('[role="checkbox"]')!;
  expect(element.ariaChecked).toBe('false');

  element.click();
  flushSync();
  expect([store.get('particlesAnim'), element.ariaChecked, changes]).toEqual(['on', 'true', [true]]);

  // The other direction: the setting changes without a click.
  store.set('particlesAnim', 'off');
  flushSync();
  expect(element.ariaChecked).toBe('false');
  // The next test takes the first checkbox in the document, so this one has to be gone.
  void unmount(component);
});

test('a disabled checkbox answers neither clicks nor keys', () => {
  const changes: boolean[] = [];
  const props = { disabled: true, onChange: (checked: boolean) => changes.push(checked), children };
  const component = mount(Checkbox, { target: document.body, props });
  const element = document.querySelector<HTMLElement>('[role="checkbox"]')!;
  element.click();
  element.dispatchEvent(new KeyboardEvent('keydown', { key: ' ', bubbles: true }));
  // A tabIndex of -1 also keeps it out of the order of the Tab key.
  expect([changes, element.tabIndex]).toEqual([[], -1]);
  void unmount(component);
});
