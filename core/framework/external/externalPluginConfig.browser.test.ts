/*
 * Pins down which addresses a plugin may come from, depending on its source, and how versions and
 * plugin names are judged.
 */
import { expect, test } from 'vitest';
import { servers } from '../../foundation/network/servers';
import {
  isAllowedAddress,
  isNewerVersion,
  pluginNamePattern,
  type PluginSource,
} from './externalPluginConfig';

// The gallery's address must be followed by a path inside it: a longer name that merely begins
// alike, and paths that climb out by `..` or its encoded form `..%2F`, are refused. The source
// 'dev' takes another host over HTTPS, and plain HTTP for `localhost` itself, not for a domain
// that begins with it.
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
  // The parts count as numbers, for as text 1.10.0 would come before 1.9.0; with no version to
  // compare, the first counts as newer.
  expect([
    isNewerVersion('1.10.0', '1.9.0'),
    isNewerVersion('1.9.0', '1.9.0'),
    isNewerVersion('1.0.0'),
  ]).toEqual([true, false, true]);
  expect(
    ['kovra-plugin-my-2', 'kovra-plugin-My', 'plugin-x'].map((name) => pluginNamePattern.test(name)),
  ).toEqual([true, false, false]);
});
