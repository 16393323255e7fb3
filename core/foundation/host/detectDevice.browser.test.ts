/*
 * Resizes a real browser page to imitate a keyboard that comes and goes, and checks the sheet's
 * scrolling.
 */
import { detectDevice } from '@kovraCore';
import { expect, onTestFinished, test } from 'vitest';
import { page } from 'vitest/browser';

test('the field in use stays in sight when a keyboard shortens its sheet, which keeps its place when that goes', async () => {
  await page.viewport(400, 800);
  const sheet = document.createElement('div');
  sheet.style.cssText = 'height: calc(50 * var(--vh)); overflow: auto';
  sheet.innerHTML = '<div style="height: 3000px"></div><input /><div style="height: 3000px"></div>';
  document.body.append(sheet);
  onTestFinished(() => sheet.remove());
  detectDevice.init();
  const field = sheet.querySelector('input')!;
  // Without scrolling, the field stays below 3000px of filler, out of sight until the page
  // shrinks.
  field.focus({ preventScroll: true });
  const getVh = () => document.documentElement.style.getPropertyValue('--vh');

  await page.viewport(400, 500);
  await expect.poll(getVh).toBe('5px');
  expect(field.getBoundingClientRect().bottom).toBeLessThanOrEqual(sheet.getBoundingClientRect().bottom);

  // Scrolls away from the field first: growing from 500 to 800 must not bring it back into view.
  sheet.scrollTop = 0;
  await page.viewport(400, 800);
  await expect.poll(getVh).toBe('8px');
  expect(sheet.scrollTop).toBe(0);
});
