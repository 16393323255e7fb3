/*
 * Checks which plugins may run on a device, from the address of their code up to the whole stored
 * record, and how versions and names are judged. Addresses are built from the configured gallery
 * server, so the rows hold wherever it lies. Developer mode is read from the shared settings
 * store, which the last test fills and empties again.
 */
import { expect, onTestFinished, test } from 'vitest';
import { servers } from '../../network/servers';
import { store } from '../../settings/store';
import {
  isAllowedAddress,
  isInstalledPlugin,
  isNewerVersion,
  pluginNamePattern,
  type InstalledPlugin,
  type PluginSource,
} from './installedPlugin';

// The parser resolves "/../" before the prefix is compared, so that address has left the gallery's
// folder; "..%2F" stays as written and needs a check of its own. The slash after the gallery's
// address keeps out a longer name that merely begins alike. Plain http passes only for the device
// itself or the page's own origin.
test.each<[string, PluginSource, boolean]>([
  [`${servers.gallery}/a/plugin.min.js`, 'gallery', true],
  ['https://elsewhere.example/plugin.min.js', 'gallery', false],
  [`${servers.gallery}/a/plugin.min.js`, 'dashboard', true],
  [`${servers.gallery}-of-another/a/plugin.min.js`, 'dashboard', false],
  [`${servers.gallery}/../media/plugin.min.js`, 'dashboard', false],
  [`${servers.gallery}/..%2Fmedia/plugin.min.js`, 'dashboard', false],
  ['https://elsewhere.example/plugin.min.js', 'dashboard', false],
  [`${servers.gallery}/a/plugin.js`, 'url', true],
  ['https://elsewhere.example/plugin.min.js', 'url', false],
  ['https://192.168.1.7:9999/plugin.js', 'dev', true],
  ['data:text/javascript,alert(1)', 'dev', false],
  ['http://elsewhere.example/plugin.min.js', 'url', false],
  ['data:text/javascript,alert(1)', 'url', false],
  ['http://localhost:9999/plugin.js', 'dev', true],
  ['http://localhost.elsewhere.example/plugin.js', 'dev', false],
])('%s from "%s" is allowed: %s', (address, source, expected) => {
  expect(isAllowedAddress(address, source)).toBe(expected);
});

test('versions and names', () => {
  // Digits compare as numbers, so 10 comes after 9; equal versions are not newer, and any version
  // is newer than none.
  expect([
    isNewerVersion('1.10.0', '1.9.0'),
    isNewerVersion('1.9.0', '1.9.0'),
    isNewerVersion('1.0.0'),
  ]).toEqual([true, false, true]);
  expect(
    ['kovra-plugin-my-2', 'kovra-plugin-My', 'plugin-x'].map((name) => pluginNamePattern.test(name)),
  ).toEqual([true, false, false]);
});

const name = 'kovra-plugin-a';
const elsewhere = 'https://elsewhere.example/plugin.js';

// Each row spoils a record that would otherwise pass. The one with `dev` gets through the address
// check and fails for want of consent in `pluginsDev`.
test.each<[string, Record<string, unknown>, boolean]>([
  ['one of the gallery', {}, true],
  ['one with the name of a screen', { id: 'menu', name: 'menu' }, false],
  ['one under the key of another', { id: 'kovra-plugin-b' }, false],
  ['code from elsewhere', { url: elsewhere }, false],
  ['code that another device calls its own', { url: elsewhere, installedBy: 'dev' }, false],
  ['a damaged title', { title: {} }, false],
])('%s runs: %s', (_, fields, expected) => {
  const record = {
    id: name,
    name,
    url: `${servers.gallery}/a/plugin.min.js`,
    installedBy: 'gallery',
    ...fields,
  };
  expect(isInstalledPlugin(record as InstalledPlugin)).toBe(expected);
});

test('code of any address runs on a device in developer mode', () => {
  store.set('pluginsDev', { url: elsewhere, consent: true });
  // The store outlives the test: consent left there would let `dev` plugins pass in others.
  onTestFinished(() => void store.remove('pluginsDev'));
  expect(isInstalledPlugin({ id: name, name, url: elsewhere, installedBy: 'dev' })).toBe(true);
});
