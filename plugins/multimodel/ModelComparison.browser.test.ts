/*
 * Runs the comparison in a real browser and checks how it copes with failed, slow and outdated
 * forecasts. The tests set up parameters and products, mount the component, then call its exported
 * onopen with a place whose longitude no other test here uses. Faults come from the sandbox or
 * from a spy on window.fetch that tells the models apart by their path. A click, a resume event or
 * a forced visibility change then triggers the next look, and the visible tables, Retry buttons
 * and reference times show what came of it.
 */
import { authParams, broadcast, fetch, products, store, utils } from '@kovraCore';
import { mount, unmount } from 'svelte';
import { expect, onTestFinished, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { setFaults } from '../../tests/support/sandboxUser';
import ModelComparison from './ModelComparison.svelte';

test('models whose forecast could not be loaded come when the user tries again', async () => {
  authParams.init();
  fetch.init(products);
  // The path names no model, so every forecast fails and the opening must end without a single
  // table.
  await setFaults({ fault: 503, path: '/forecast/point/' });
  onTestFinished(() => setFaults());
  const comparison = mount(ModelComparison, { target: document.body });
  onTestFinished(() => unmount(comparison));
  comparison.onopen({ lat: 50.08, lon: 14.42, name: 'Prague' });
  const retry = page.getByRole('button', { name: 'Retry' });
  // Several Retry buttons may stand here, and a locator that matches more than one element is
  // refused, hence first(). Further down the bare locator also proves that just one is left.
  await expect.element(retry.first()).toBeVisible();
  expect(document.querySelector('table')).toBeNull();
  // The look at the button takes a moment.
  await setFaults({ fault: 503, path: '/forecast/point/gfs/', delayMs: 2000 });
  await retry.first().click();
  await expect.element(page.getByRole('table').first()).toBeVisible();
  // A section with a line but no table is a model still without its forecast. Only gfs is faulty
  // by now, so one button and one such section must remain.
  const countMissing = () => document.querySelectorAll('section:has(.line):not(:has(table))').length;
  await expect.poll(() => [retry.all().length, countMissing()]).toEqual([1, 1]);

  // Back in the app, the tables that are there stay, and only the missing one is asked for.
  const tables = [...document.querySelectorAll('table')];
  // The spy starts after the first tables have come, so it records only what the two resumes ask
  // for. Without an implementation of its own it passes the calls on.
  const network = vi.spyOn(window, 'fetch');
  onTestFinished(() => network.mockRestore());
  // The fault for gfs still holds and answers after two seconds, which leaves time to see the busy
  // button. This attempt must end before the fault is lifted, or the second resume would not be a
  // new try.
  broadcast.emit('onResume');
  await expect.element(retry).toHaveAttribute('aria-busy', 'true');
  expect(document.querySelectorAll('table')).toHaveLength(tables.length);
  await expect.element(retry).not.toHaveAttribute('aria-busy');
  await setFaults();
  broadcast.emit('onResume');
  await expect.element(retry).not.toBeInTheDocument();
  // The elements kept from before are compared, not just their number: a table that was rebuilt
  // would no longer be connected.
  expect(tables.every((table) => table.isConnected)).toBe(true);
  const asked = network.mock.calls.map(([url]) => String(url)).filter((url) => url.includes('/point/'));
  // Both resumes must have asked for something; otherwise the next check would also pass on an
  // empty list.
  expect(asked.length).toBeGreaterThan(1);
  expect(asked.filter((url) => !url.includes('/gfs/'))).toEqual([]);
});

test('a model that does not answer keeps the others away only for a moment', async () => {
  authParams.init();
  fetch.init(products);
  // The real function is taken before the spy replaces it. Calling window.fetch inside the mock
  // would lead back into the mock.
  const { fetch: send } = window;
  let isAnswered = false;
  const network = vi.spyOn(window, 'fetch').mockImplementation(async (url, options) => {
    const answer = await send(url, options);
    if (!String(url).includes('/forecast/point/gfs/')) return answer;
    const bytes = new Uint8Array(await answer.arrayBuffer());
    // Blanks keep the request from counting as stalled, however slow the machine is.
    const body = new ReadableStream({
      async pull(controller) {
        await utils.wait(100);
        // Nothing is awaited between the two reads of the flag, so the real bytes and the closing
        // belong to the same pull. JSON permits blanks before its value, so the padded body still
        // parses.
        controller.enqueue(isAnswered ? bytes : new TextEncoder().encode(' '));
        if (isAnswered) controller.close();
      },
    });
    return new Response(body, { headers: { 'content-type': 'application/json' } });
  });
  onTestFinished(() => network.mockRestore());
  const comparison = mount(ModelComparison, { target: document.body });
  onTestFinished(() => unmount(comparison));
  comparison.onopen({ lat: 50.08, lon: 14.43, name: 'Prague' });
  const tables = page.getByRole('table');
  // A second table must show while gfs is still sending blanks; the status element stands for the
  // model that is awaited.
  await expect.element(tables.nth(1)).toBeVisible();
  const waiting = page.getByRole('status');
  await expect.element(waiting).toBeVisible();
  isAnswered = true;
  await expect.element(waiting).not.toBeInTheDocument();
});

test('a comparison that stays open gets newer runs, as soon as the servers give them', async () => {
  authParams.init();
  fetch.init(products);
  const { ecmwf } = products;
  await ecmwf.getCalendar();
  const comparison = mount(ModelComparison, { target: document.body });
  onTestFinished(() => unmount(comparison));
  comparison.onopen({ lat: 50.08, lon: 14.44, name: 'Prague' });
  const tables = page.getByRole('table');
  await expect.element(tables.nth(3)).toBeVisible();
  const scroller = document.querySelector('.models')!;
  const countTables = () => scroller.querySelectorAll('table').length;
  const tableCount = countTables();
  const readTemperature = () => scroller.querySelector('.tr--temp')!.textContent;
  const shown = readTemperature();

  // The pretended run is six hours younger than the loaded one, for example 06:00 after 00:00.
  // Everything else in the minifest stays as it was.
  const ref = new Date(ecmwf.calendar!.refTimeTs + 6 * utils.tsHour).toISOString();
  const load = vi.spyOn(ecmwf, 'loadMinifest').mockResolvedValue({ ...ecmwf.usedMinifest!, ref });
  onTestFinished(() => load.mockRestore());
  // Without an expiration time the present minifest does not count as fresh, so the next look gets
  // the mocked one.
  ecmwf.minifestExpirationTime = undefined;
  const { fetch: send } = window;
  let isBusy = true;
  const asked: string[] = [];
  const network = vi.spyOn(window, 'fetch').mockImplementation(async (url, options) => {
    if (!String(url).includes('/forecast/point/')) return send(url, options);
    asked.push(String(url));
    // While this flag is set, point forecasts fail for all models, and the tables already shown
    // must survive that.
    if (isBusy) return new Response('', { status: 500 });
    const answer = (await (await send(url, options)).json()) as { data: { temperature: number[] } };
    // The answers carry kelvin: 273.15 + 40 is shown as 40°, a mark by which the renewed tables
    // are recognised.
    answer.data.temperature = answer.data.temperature.map(() => 273.15 + 40);
    return Response.json(answer);
  });
  onTestFinished(() => network.mockRestore());
  // The value may already be true, so the change is forced to reach the listeners anyway.
  const comeBack = () => store.set('visibility', true, { forceChange: true });

  comeBack();
  // Once ecmwf has been asked for, the component has surely reacted, so the unchanged tables below
  // are not merely tables that nobody tried to renew.
  await vi.waitUntil(() => asked.some((url) => url.includes('/ecmwf/')));
  expect(countTables()).toBe(tableCount);
  expect(readTemperature()).toBe(shown);
  isBusy = false;
  // One return may come too early, so each round of waiting signals another until the new
  // temperature appears.
  await vi.waitFor(() => {
    comeBack();
    expect(scroller.textContent).toContain('40°');
  });
  expect(countTables()).toBe(tableCount);
});

test('tables are renewed also when the newer run came while they were on their way', async () => {
  authParams.init();
  fetch.init(products);
  const { ecmwf } = products;
  await ecmwf.getCalendar();
  const former = ecmwf.usedMinifest!;
  const ref = new Date(Date.parse(former.ref) + 6 * utils.tsHour).toISOString();
  const load = vi.spyOn(ecmwf, 'loadMinifest').mockResolvedValue(former);
  const { fetch: send } = window;
  const network = vi.spyOn(window, 'fetch').mockImplementation(async (url, options) => {
    const answer = await send(url, options);
    if (String(url).includes('/forecast/point/ecmwf/')) {
      // The newer run becomes known after the server has answered but before the component
      // receives that answer. The table is therefore outdated at the moment it first shows.
      load.mockResolvedValue({ ...former, ref });
      await ecmwf.getCalendar();
    }
    return answer;
  });
  onTestFinished(() => {
    network.mockRestore();
    load.mockRestore();
  });
  const comparison = mount(ModelComparison, { target: document.body });
  onTestFinished(() => unmount(comparison));
  comparison.onopen({ lat: 50.08, lon: 14.45, name: 'Prague' });
  // Characters 11 to 15 of an ISO time are its hours and minutes: 2024-01-01T06:00:00Z gives
  // 06:00. The picture's alternative text picks the section of ecmwf.
  const expectRun = (refTime: string) =>
    expect
      .element(page.getByRole('complementary').filter({ has: page.getByAltText('ecmwf') }))
      .toHaveTextContent(`Reference time: ${refTime.slice(11, 16)}Z`);
  await expectRun(former.ref);
  const tableCount = page.getByRole('table').all().length;
  store.set('visibility', true, { forceChange: true });
  await expectRun(ref);
  expect(page.getByRole('table').all()).toHaveLength(tableCount);
});

test('newer runs come also while another try brings a model that has failed', async () => {
  authParams.init();
  fetch.init(products);
  const { ecmwf } = products;
  await ecmwf.getCalendar();
  const { fetch: send } = window;
  let isBack = false;
  const held: (() => void)[] = [];
  const network = vi.spyOn(window, 'fetch').mockImplementation(async (url, options) => {
    const isOf = (model: string) => String(url).includes(`/forecast/point/${model}/`);
    if (isOf('gfs') && !isBack) return new Response('', { status: 500 });
    // From the second look on, requests for ecmwf stop here until their resolvers in the list are
    // called, while gfs gets through at once.
    if (isOf('ecmwf') && isBack) await new Promise<void>((answer) => held.push(answer));
    return send(url, options);
  });
  const comparison = mount(ModelComparison, { target: document.body });
  comparison.onopen({ lat: 50.08, lon: 14.47, name: 'Prague' });
  const retry = page.getByRole('button', { name: 'Retry' });
  await expect.element(retry).toBeVisible();

  const ref = new Date(ecmwf.calendar!.refTimeTs + 6 * utils.tsHour).toISOString();
  const load = vi.spyOn(ecmwf, 'loadMinifest').mockResolvedValue({ ...ecmwf.usedMinifest!, ref });
  // A single hook fixes the order: the component is gone before the real functions return, so it
  // cannot send requests through them.
  onTestFinished(async () => {
    await unmount(comparison);
    network.mockRestore();
    load.mockRestore();
  });
  ecmwf.minifestExpirationTime = undefined;
  isBack = true;
  store.set('visibility', true, { forceChange: true });
  await vi.waitUntil(() => held.length);
  // The failed model must arrive while the renewal of ecmwf is still held back. Only then are the
  // held requests released, and the new reference time has to follow.
  await expect.element(retry).not.toBeInTheDocument();
  held.forEach((answer) => answer());
  await expect
    .element(page.getByRole('complementary').filter({ has: page.getByAltText('ecmwf') }))
    .toHaveTextContent(`Reference time: ${ref.slice(11, 16)}Z`);
});

test('a model that failed at the opening comes with the next look', async () => {
  authParams.init();
  fetch.init(products);
  const { fetch: send } = window;
  let isBusy = true;
  const network = vi
    .spyOn(window, 'fetch')
    .mockImplementation((url, options) =>
      isBusy && String(url).includes('/forecast/point/ecmwf/')
        ? Promise.resolve(new Response('', { status: 500 }))
        : send(url, options),
    );
  onTestFinished(() => network.mockRestore());
  const comparison = mount(ModelComparison, { target: document.body });
  onTestFinished(() => unmount(comparison));
  comparison.onopen({ lat: 50.08, lon: 14.46, name: 'Prague' });
  const retry = page.getByRole('button', { name: 'Retry' });
  await expect.element(retry).toBeVisible();
  isBusy = false;
  // Nobody clicks Retry here; coming back to the app has to be enough to fetch the missing model.
  store.set('visibility', true, { forceChange: true });
  await expect.element(retry).not.toBeInTheDocument();
});
