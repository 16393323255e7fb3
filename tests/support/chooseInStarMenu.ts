import type { Locator, Page } from 'playwright';
import { expect } from 'vitest';

/** Opens the menu of the star beside the search box, which folds by itself after a while, and chooses there. */
export async function chooseInStarMenu(
  page: Page,
  press: (target: Locator) => Promise<void>,
  name: string,
): Promise<void> {
  const star = page.locator('#plugin-search-input .star');
  const entry = star.locator('.favourite-menu').getByRole('button', { name, exact: true });
  await expect
    .poll(async () => {
      if (!(await entry.count())) await press(star.locator('> button'));
      return entry.evaluateAll(([element]) => {
        (element as HTMLElement | undefined)?.click();
        return Boolean(element);
      });
    })
    .toBe(true);
}
