import { authParams, fetch as requests, http, products, trans, utils } from '@kovraCore';
import { mount, unmount } from 'svelte';
import { expect, onTestFinished, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { showAirport } from '../airportStores';
import AirportMetarTab from './AirportMetarTab.svelte';

/** Never ends, and never counts as stalled. */
const trickle = async () =>
  new Response(
    new ReadableStream({
      async pull(controller) {
        await utils.wait(100);
        controller.enqueue(new TextEncoder().encode(' '));
      },
    }),
  );

test('a METAR that does not come keeps neither the TAF nor the rest away', async () => {
  authParams.init();
  http.init();
  requests.init(products);
  await trans.loadLangFile('airport');
  const { fetch } = window;
  const network = vi
    .spyOn(window, 'fetch')
    .mockImplementation((url, options) =>
      String(url).includes('/airports/metar/') ? trickle() : fetch(url, options),
    );
  showAirport('LSZH');
  const tab = mount(AirportMetarTab, { target: document.body, props: { active: true } });
  onTestFinished(async () => {
    await unmount(tab);
    showAirport(null);
    network.mockRestore();
  });
  await expect.element(page.getByRole('region', { name: 'TAF' })).toHaveTextContent(/issued/i);
  await expect.element(page.getByRole('region', { name: 'METAR' }).getByRole('status')).toBeVisible();
});
