/*
 * Checks which addresses of a plugin are accepted: the result is an empty text for those,
 * otherwise the message for the fault.
 */
import { expect, test } from 'vitest';
import { findAddressFault } from './findAddressFault';

/**
 * The closing slash matters: the last address below matches everything before it.
 */
const base = 'https://gallery.example/';

test.each([
  ['', 'URL is required'],
  [`${base}1/a/plugin.js`, ''],
  [`${base}1/a/plugin.min.js`, ''],
  [`${base}1/a/plugin.json`, 'URL must end with plugin.js or plugin.min.js'],
  ['http://gallery.example/a/plugin.js', `URL must start with ${base}`],
  ['https://gallery.example.elsewhere.example/plugin.js', `URL must start with ${base}`],
])('"%s": %s', (address, fault) => {
  expect(findAddressFault(address, base)).toBe(fault);
});
