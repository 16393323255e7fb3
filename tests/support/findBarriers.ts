import axe from 'axe-core';
import type { Page } from 'playwright';

/**
 * What keeps people with poor sight, a screen reader or only keys from using the page, or the part of it within
 * `selector`: one line for each element that axe finds seriously at fault.
 */
export async function findBarriers(page: Page, selector = 'body'): Promise<string[]> {
  if (!(await page.evaluate(() => 'axe' in window))) await page.evaluate(axe.source);
  return page.evaluate(async (selector) => {
    // A text that is still fading in has no contrast to speak of.
    const findFades = () =>
      document
        .getAnimations()
        .filter((animation) => animation.playState === 'running')
        .filter(({ effect }) => Number(effect?.getComputedTiming().endTime) <= 2000);
    for (let round = 0; round < 5 && findFades().length > 0; round++) {
      await Promise.allSettled(findFades().map(({ finished }) => finished));
    }
    const { violations } = await (window as unknown as { axe: typeof axe }).axe.run(selector, {
      resultTypes: ['violations'],
      iframes: false,
    });
    return violations
      .filter(({ impact }) => impact === 'serious' || impact === 'critical')
      .flatMap(({ id, nodes }) =>
        nodes.map(
          ({ target, any, all, none }) => `${id} at ${target}: ${[...any, ...all, ...none][0]?.message}`,
        ),
      );
  }, selector);
}
