import { detectDevice } from '@kovraCore';
import { expect, onTestFinished, test } from 'vitest';

test('the field in use stays in sight when a keyboard shortens its sheet', () => {
  const sheet = document.createElement('div');
  sheet.style.cssText = 'height: calc(50 * var(--vh)); overflow: auto';
  sheet.innerHTML = '<div style="height: 3000px"></div><input /><div style="height: 3000px"></div>';
  document.body.append(sheet);
  onTestFinished(() => sheet.remove());
  detectDevice.init();
  const field = sheet.querySelector('input')!;
  field.focus({ preventScroll: true });
  window.dispatchEvent(new Event('resize'));
  expect(field.getBoundingClientRect().bottom).toBeLessThanOrEqual(sheet.getBoundingClientRect().bottom);
});
