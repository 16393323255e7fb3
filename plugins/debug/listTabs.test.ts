/*
 * Checks which tabs are listed for an email, an unlocked console and a build. The rows pin down
 * that the staff domain must match in case and follow the @ directly, while capitals do not matter
 * for a media domain.
 */
import { expect, test } from 'vitest';
import { listTabs } from './listTabs';

test.each<[string | undefined, boolean, string, string]>([
  [undefined, false, 'mobile', 'errors mini'],
  [undefined, true, 'mobile', 'errors testing media mini hostapps'],
  ['a@kovra.example', false, 'index', 'errors testing media mini'],
  ['a@Kovra.example', false, 'mobile', 'errors mini'],
  ['a@not-kovra.example', false, 'mobile', 'errors mini'],
  ['a@NEWS.example', false, 'mobile', 'errors media mini'],
])('%s, unlocked %s, in the build "%s" sees: %s', (email, isUnlocked, target, tabs) => {
  expect(listTabs(email, isUnlocked, target).join(' ')).toBe(tabs);
});
