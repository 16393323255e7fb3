import type { Page } from 'playwright';

type Point = [x: number, y: number];

/** Moves a finger in a straight line over a touch screen and lifts it. */
export async function dragFinger(page: Page, [x, y]: Point, [toX, toY]: Point): Promise<void> {
  const finger = await page.context().newCDPSession(page);
  const steps = 8;
  for (let step = 0; step <= steps; step++) {
    await finger.send('Input.dispatchTouchEvent', {
      type: step ? 'touchMove' : 'touchStart',
      touchPoints: [{ x: x + ((toX - x) * step) / steps, y: y + ((toY - y) * step) / steps }],
    });
  }
  await finger.send('Input.dispatchTouchEvent', { type: 'touchEnd', touchPoints: [] });
  await finger.detach();
}
