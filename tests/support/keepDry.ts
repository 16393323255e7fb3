import type { Page } from 'playwright';

/** Rain at home would put another card in the place of the greeting's article. */
export const keepDry = (page: Page): Promise<unknown> =>
  page.route('**/live-alerts/**', (route) => route.fulfill({ json: { alerts: [] } }));
