import { authParams, broadcast, fetch as requests, http, products, trans, utils } from '@kovraCore';
import { mount, unmount } from 'svelte';
import { expect, onTestFinished, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { setFaults } from '../../../tests/support/sandboxUser';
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

test('without a METAR, what was to be expected hours ago does not pass for the present', async () => {
  authParams.init();
  http.init();
  requests.init(products);
  await trans.loadLangFile('airport');
  vi.useFakeTimers({ toFake: ['Date', 'setInterval', 'clearInterval'] });
  showAirport('ENSB');
  const tab = mount(AirportMetarTab, { target: document.body, props: { active: true } });
  onTestFinished(async () => {
    await setFaults();
    await unmount(tab);
    showAirport(null);
    vi.useRealTimers();
  });
  const metar = page.getByRole('region', { name: 'METAR' });
  const runways = page.getByRole('region', { name: 'Runways' });
  const expectForecast = async () => {
    await expect.element(metar).toHaveTextContent('Wind 10m above the ground');
    await expect.element(runways).toBeVisible();
  };
  await expectForecast();

  await setFaults({ fault: 503, path: '/forecast/point/now/' });
  vi.setSystemTime(Date.now() + 18 * utils.tsHour);
  broadcast.emit('onResume');
  await expect.element(metar.getByText('Outdated')).toBeVisible();
  await expect.element(metar).not.toHaveTextContent('Wind 10m above the ground');
  await expect.element(runways).not.toBeInTheDocument();
  await setFaults();
  await metar.getByRole('button', { name: 'Retry' }).click();
  await expectForecast();
});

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
