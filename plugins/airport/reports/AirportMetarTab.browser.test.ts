/*
 * Mounts the METAR tab in a real browser and checks what it shows when reports are missing, late,
 * outdated or broken. One test makes the forecast request fail and moves the clock; the other
 * holds back the METAR request alone and lets the rest through. Both set up the request modules
 * and load the texts before they choose an airport and mount the tab. The open airport lives in
 * stores outside the component, so each test closes it again at its end.
 */
import { authParams, broadcast, fetch as requests, http, products, trans, utils } from '@kovraCore';
import { mount, unmount } from 'svelte';
import { expect, onTestFinished, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import '../../../core/framework/styles/index.css';
import { setFaults } from '../../../tests/support/sandboxUser';
import { showAirport } from '../airportStores';
import AirportMetarTab from './AirportMetarTab.svelte';

/** Waits for its end, and never counts as stalled meanwhile. */
const trickle = async (answer: Promise<Response>) => {
  // Stays undefined until the whole body has arrived; the stream below looks at it on each pull.
  let end: Uint8Array<ArrayBuffer> | undefined;
  void answer.then(async (late) => (end = new Uint8Array(await late.arrayBuffer())));
  return new Response(
    new ReadableStream({
      // Sends a space every 100 ms until the real body is there, then that body in one piece, and
      // closes. JSON allows white space in front, so the parsed answer is the same.
      async pull(controller) {
        await utils.wait(100);
        controller.enqueue(end ?? new TextEncoder().encode(' '));
        if (end) controller.close();
      },
    }),
    { headers: { 'content-type': 'application/json' } },
  );
};

test('without a METAR, what was to be expected hours ago does not pass for the present', async () => {
  authParams.init();
  http.init();
  requests.init(products);
  await trans.loadLangFile('airport');
  // setTimeout stays real, so waits that rest on it still end while the date is under the test's
  // control.
  vi.useFakeTimers({ toFake: ['Date', 'setInterval', 'clearInterval'] });
  showAirport('ENSB');
  const tab = mount(AirportMetarTab, { target: document.body, props: { active: true } });
  // The real timers come back last: intervals begun under the fake ones must be cleared by the
  // fake clearInterval when the tab is unmounted.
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
  // Setting the clock runs no timers by itself, so the resume event is sent next to make the tab
  // look at its data again.
  vi.setSystemTime(Date.now() + 18 * utils.tsHour);
  broadcast.emit('onResume');
  await expect.element(metar.getByText('Outdated')).toBeVisible();
  await expect.element(metar).not.toHaveTextContent('Wind 10m above the ground');
  // The runways go along with the wind: a forecast 18 hours old must not pass for the wind of now.
  await expect.element(runways).not.toBeInTheDocument();
  // The fault is lifted before the click, so that the retry can succeed and bring back both
  // sections.
  await setFaults();
  await metar.getByRole('button', { name: 'Retry' }).click();
  await expectForecast();
});

// The failing case is answered with status 200 and a body that is no usable report, so it tests
// the check of the content. The wind then shows as dashes.
test.each([
  { end: 'comes', icao: 'LSZH', says: /Visibility|CAVOK|QNH/, wind: /kt|calm/i },
  { end: 'fails', icao: 'ENGM', says: /Retry/, wind: /--/ },
])(
  'a late METAR keeps neither the TAF nor the rest away, and moves nothing when it $end',
  async ({ end, icao, says, wind }) => {
    authParams.init();
    http.init();
    requests.init(products);
    await trans.loadLangFile('airport');
    // Taken before the spy is set, since the mock would otherwise call itself without end.
    const { fetch } = window;
    let release = () => {};
    // A promise runs its executor at once, so `release` already holds the resolver when the next
    // line is reached.
    const isReleased = new Promise<void>((done) => (release = done));
    const network = vi
      .spyOn(window, 'fetch')
      .mockImplementation((url, options) =>
        String(url).includes('/airports/metar/')
          ? trickle(
              isReleased.then(() => (end === 'comes' ? fetch(url, options) : new Response('{"trend": 1}'))),
            )
          : fetch(url, options),
      );
    showAirport(icao);
    const target = document.createElement('div');
    target.style.width = '358px';
    document.body.append(target);
    const tab = mount(AirportMetarTab, { target, props: { active: true } });
    onTestFinished(async () => {
      await unmount(tab);
      target.remove();
      showAirport(null);
      network.mockRestore();
    });
    const taf = page.getByRole('region', { name: 'TAF' });
    // Names match as parts of longer ones by default; `exact` keeps out other regions whose names
    // contain METAR.
    const metar = page.getByRole('region', { name: 'METAR', exact: true });
    // The TAF has to be there while the METAR is still held back and shows its waiting state.
    await expect.element(taf).toHaveTextContent(/issued/i);
    await expect.element(metar.getByRole('status')).toBeVisible();

    const readTop = () => taf.element().getBoundingClientRect().top;
    // Measured before the release, so that the later position tells how far the arriving report,
    // or its failure, has pushed the TAF.
    const top = readTop();
    release();
    await expect.element(metar).toHaveTextContent(says);
    await expect.element(page.getByRole('region', { name: 'Runways' })).toHaveTextContent(wind);
    // The report may be a line longer than most.
    expect(Math.abs(readTop() - top)).toBeLessThan(30);
  },
);
