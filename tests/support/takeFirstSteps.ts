import type { Locator, Page } from 'playwright';

/**
 * From the first start to the map; `answers` are the buttons that follow the choice of units. Those that stand at the same
 * place are clicked: taps in such a quick row would count as double ones.
 */
export async function takeFirstSteps(
  page: Page,
  press: (button: Locator) => Promise<void>,
  ...answers: string[]
): Promise<void> {
  const steps = page.locator('#plugin-onboarding');
  // The consent is a step of its own once the account server has answered.
  await steps.locator('.dots[aria-valuemax="4"]').waitFor();
  for (const name of ['Set units', ...answers]) await press(steps.getByRole('button', { name, exact: true }));
  await steps.waitFor({ state: 'detached' });
}
