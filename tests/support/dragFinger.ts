import type { Page } from 'playwright';

type Point = [x: number, y: number];

/**
 * Moves a finger in a straight line over a touch screen and lifts it. One that has not rested before, by its events' own
 * time, leaves a momentum, and a tap that comes at once only stops that.
 */
export async function dragFinger(page: Page, [x, y]: Point, [toX, toY]: Point, restMs = 0): Promise<void> {
  const finger = await page.context().newCDPSession(page);
  const steps = 8;
  for (let step = 0; step <= steps; step++) {
    await finger.send('Input.dispatchTouchEvent', {
      type: step ? 'touchMove' : 'touchStart',
      touchPoints: [{ x: x + ((toX - x) * step) / steps, y: y + ((toY - y) * step) / steps }],
    });
  }
  const timestamp = restMs ? (Date.now() + restMs) / 1000 : undefined;
  await finger.send('Input.dispatchTouchEvent', { type: 'touchEnd', touchPoints: [], timestamp });
  await finger.detach();
}
