import { expect, onTestFinished, test } from 'vitest';
import { page } from 'vitest/browser';
import './tooltips.css';

test('a hint shows under the mouse and goes with the click, whose dialog it would lie over', async () => {
  document.body.innerHTML =
    '<button class="tooltip-below" data-tooltip="Share" data-testid="share">⇪</button><p data-testid="map">Map</p>';
  onTestFinished(() => document.body.replaceChildren());
  // Found by their ids: the hint's text would change the button's name under the mouse.
  const button = page.getByTestId('share');
  const isShown = () => getComputedStyle(button.element(), '::after').display !== 'none';
  await page.getByTestId('map').hover();
  await expect.poll(isShown).toBe(false);
  await button.hover();
  await expect.poll(isShown).toBe(true);
  await button.click();
  await expect.poll(isShown).toBe(false);
});
