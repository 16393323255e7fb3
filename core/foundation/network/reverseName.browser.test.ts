/*
 * Follows one place while its lookup answers 503 and after the fault is lifted, expecting first
 * coordinates, then a name.
 */
import { beforeAll, expect, onTestFinished, test } from 'vitest';
import { setFaults } from '../../../tests/support/sandboxUser';
import * as authParams from './authParams';
import * as http from './http';
import * as reverseName from './reverseName';

beforeAll(() => {
  authParams.init();
  http.init();
});

test('a place goes by its coordinates only as long as the servers are busy', async () => {
  onTestFinished(() => setFaults());
  await setFaults({ fault: 503, path: '/reverse/' });
  const shown: string[] = [];
  const wanted = new AbortController();
  const show = ({ name }: { name: string }) => void shown.push(name);
  void reverseName.follow({ lat: 46.948, lon: 7.447 }, show, wanted.signal, 14);
  // 46.948 and 7.447 rounded to two decimals, shown once a second has passed without a name.
  await expect.poll(() => shown).toEqual(['46.95, 7.45']);
  await setFaults();
  await expect.poll(() => shown[1]).toContain('Bern');
});
