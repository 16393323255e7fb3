/*
 * Checks how a user's installed plugins get from the account and the device's store into
 * `plugins`, and how one opens when servers do not answer. The first tests sign in new users,
 * since a load is shared for as long as the user stays the same. The last group leaves the loader
 * aside, builds the plugin itself and drives its waiting with fake timers.
 */
import { beforeEach, describe, expect, onTestFinished, test, vi } from 'vitest';
import { registerUser, setFaults } from '../../../tests/support/sandboxUser';
import { installedPluginsIdb } from '../../foundation/collections/idbInstances';
import * as authParams from '../../foundation/network/authParams';
import * as http from '../../foundation/network/http';
import { servers } from '../../foundation/network/servers';
import { plugins } from '../plugins';
import { ExternalComponentPlugin } from '../plugin-classes/ExternalComponentPlugin';
import type { InstalledPlugin } from '../../foundation/collections/records/installedPlugin';
import { loadExternalPlugins } from './externalPlugins';

const daylight: InstalledPlugin = {
  id: 'kovra-plugin-daylight',
  name: 'kovra-plugin-daylight',
  title: 'Daylight',
  url: `${servers.gallery}/kovra-plugin-daylight/plugin.min.js`,
  mobileUI: 'small',
  desktopUI: 'embedded',
  installedBy: 'gallery',
  installed: 0,
};

test('each user has their own plugins', async () => {
  authParams.init();
  const { name } = daylight;
  const readNames = async () => (await loadExternalPlugins()).map(({ ident }) => ident);

  await registerUser();
  await installedPluginsIdb.put(name, daylight);
  expect(await readNames()).toEqual([name]);
  await registerUser();
  expect(await readNames()).toEqual([]);
});

test('plugins that the account could not tell of at first are there once it can', async () => {
  await registerUser();
  const complaint = vi.spyOn(console, 'error').mockImplementation(() => {});
  onTestFinished(() => complaint.mockRestore());
  const name = 'kovra-plugin-tides';
  // Put into the account directly, not into the device's store, so that it has to come by a load
  // from there; and before the faults, as this address holds their path.
  await http.put(`/users/v1/data/plugins/${name}`, { data: { ...daylight, id: name, name } });
  await setFaults({ fault: 503, path: '/data/plugins', times: 2 });
  // The failed load still resolves, with what the device knows, which is nothing; the late
  // registration goes on in the background.
  expect(await loadExternalPlugins()).toEqual([]);
  await expect.poll(() => name in plugins).toBe(true);
});

test('a record of the account never takes the place of a screen', async () => {
  await registerUser();
  const { menu } = plugins;
  const data = { ...daylight, id: 'menu', name: 'menu' };
  await http.put('/users/v1/data/plugins/menu', { data });
  // `register` closes and replaces what has the same name, so such a record must drop out before
  // it gets there.
  expect([await loadExternalPlugins(), plugins.menu]).toEqual([[], menu]);
});

describe('on a line that stalls', () => {
  const url = 'data:text/javascript,export default class { $destroy() {} }';
  const record: InstalledPlugin = { ...daylight, url, mobileUI: 'fullscreen' };
  /** Answers the request for the plugin. */
  let answer: () => Promise<Response>;

  beforeEach(() => {
    document.body.innerHTML = '<div data-plugin="plugins"></div>';
    // Kept from before the stub: `answer` would otherwise call the stub, which calls `answer`,
    // without end.
    const { fetch } = globalThis;
    answer = () => fetch(url);
    // Requests to other addresses than the plugin's own, the gallery's included, stay without an
    // answer. `answer` is looked up at each request, so a test can swap it.
    vi.stubGlobal('fetch', (address: string) => (address === url ? answer() : new Promise(() => {})));
    vi.useFakeTimers();
    return () => {
      vi.useRealTimers();
      vi.unstubAllGlobals();
    };
  });

  // First, for a module that has come is there for good.
  test("a plugin's own server is given up, and asked again by the next open", async () => {
    const complaint = vi.spyOn(console, 'error').mockImplementation(() => {});
    onTestFinished(() => complaint.mockRestore());
    const plugin = new ExternalComponentPlugin(record.name, record, {} as never);
    const answerWell = answer;
    const isAsked = new Promise<void>((asked) => {
      answer = () => (asked(), new Promise(() => {}));
    });
    const opening = plugin.open();
    await vi.advanceTimersByTimeAsync(10_000);
    // The limit of this request starts to run once it is made, so time that passes before would
    // not count towards it.
    await isAsked;
    await vi.advanceTimersByTimeAsync(60_000);
    expect(await opening).toBe(false);
    answer = answerWell;
    const next = plugin.open();
    await vi.advanceTimersByTimeAsync(10_000);
    expect(await next).toBe(true);
    plugin.close({ disableClosingAnimation: true });
  });

  test('an installed plugin does not wait long for the gallery', async () => {
    const plugin = new ExternalComponentPlugin(record.name, record, {} as never);
    const opening = plugin.open();
    // A request is given three times as long.
    await vi.advanceTimersByTimeAsync(10_000);
    // Had the opening waited for the request's full limit, it would still be pending here.
    expect(await opening).toBe(true);
    plugin.close({ disableClosingAnimation: true });
  });
});
