import { mount, unmount } from 'svelte';
import { expect, onTestFinished, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { DropDown } from './index';

const values = ['auto', 'ar', 'bg', 'bn'].map((key) => ({ key, value: key }));

test.each([
  { name: 'Enter takes', keys: '{Enter}', chosen: [['bg']], shown: 'bg' },
  { name: 'leaving takes', keys: '{Tab}', chosen: [['bg']], shown: 'bg' },
  { name: 'Escape forgets', keys: '{Escape}{Tab}', chosen: [], shown: 'auto' },
])('where a choice wants to be confirmed, keys only look and $name it', async ({ keys, chosen, shown }) => {
  const onChange = vi.fn();
  const props = { values, selectedOption: 'auto', onChange, awaitsConfirmation: true };
  const dropDown = mount(DropDown, { target: document.body, props });
  onTestFinished(() => unmount(dropDown));
  await userEvent.keyboard('{Tab}{ArrowDown}{ArrowDown}');
  const select = document.querySelector('select')!;
  expect([select.value, onChange.mock.calls]).toEqual(['2', []]);
  await userEvent.keyboard(keys);
  expect(onChange.mock.calls).toEqual(chosen);
  expect(document.querySelector('.value')!.textContent.trim()).toBe(shown);
});
