import { mobileUtils } from '@kovraCore';
import { expect, test } from 'vitest';
import { showConfirmation } from './index';

const buttons = () => [...document.querySelectorAll<HTMLButtonElement>('[role="alertdialog"] button')];
const press = (key: string) =>
  (document.activeElement ?? document.body).dispatchEvent(
    new KeyboardEvent('keydown', { key, bubbles: true }),
  );

test.each<[string, () => void, boolean]>([
  ['the key of yes', () => press('y'), true],
  ['the key of no', () => press('n'), false],
  ['Escape', () => press('Escape'), false],
  ['the back button of Android', () => mobileUtils.onAndroidBackButton(), false],
  ['the button of yes', () => buttons()[0]?.click(), true],
  ['the button of no', () => buttons()[1]?.click(), false],
  ['two answers at once', () => (press('n'), press('y')), false],
])('%s answers the question', async (_, answer, expected) => {
  // Panes let no key out.
  const parentElement = document.body.appendChild(document.createElement('div'));
  parentElement.addEventListener('keydown', (event) => event.stopPropagation());
  const pending = showConfirmation('Delete it?', { parentElement });
  await expect.poll(() => buttons().length).toBe(2);
  answer();
  expect(await pending).toBe(expected);
  await expect.poll(() => document.querySelector('[role="alertdialog"]')).toBeNull();
  parentElement.remove();
});

test('Enter is left to the button that has the focus', async () => {
  let isAnswered = false;
  const pending = showConfirmation('Delete it?').finally(() => (isAnswered = true));
  await expect.poll(() => document.activeElement).toBe(buttons()[0]);
  press('Tab');
  expect(document.activeElement).toBe(buttons()[1]);
  press('Enter');
  await new Promise((done) => setTimeout(done, 20));
  expect(isAnswered).toBe(false);
  buttons()[1]?.click();
  expect(await pending).toBe(false);
});

test('what is typed elsewhere answers nothing', async () => {
  const field = document.body.appendChild(document.createElement('input'));
  const pending = showConfirmation('Delete it?');
  await expect.poll(() => document.activeElement).toBe(buttons()[0]);
  field.focus();
  press('y');
  buttons()[1]?.click();
  expect(await pending).toBe(false);
  field.remove();
});

test('a question that has gone with its pane is a no, and holds no key back', async () => {
  const parentElement = document.body.appendChild(document.createElement('div'));
  const pending = showConfirmation('Delete it?', { parentElement });
  await expect.poll(() => buttons().length).toBe(2);
  parentElement.remove();
  const tab = new KeyboardEvent('keydown', { key: 'Tab', bubbles: true, cancelable: true });
  document.body.dispatchEvent(tab);
  press('y');
  expect([await pending, tab.defaultPrevented]).toEqual([false, false]);
});

test('a name in one long word stays inside the question', async () => {
  const pending = showConfirmation(`Delete "${'a'.repeat(100)}"?`);
  await expect.poll(() => buttons().length).toBe(2);
  const { scrollWidth, clientWidth } = document.querySelector('[role="alertdialog"]')!;
  expect(scrollWidth).toBe(clientWidth);
  press('n');
  await pending;
});
