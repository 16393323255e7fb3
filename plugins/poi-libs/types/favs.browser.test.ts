/*
 * Runs the favourites layer in a real map with `fetch` mocked, to prove that slow alert requests
 * block nothing. One favourite and one alert are stored on the device first, then each request
 * hangs until the test rejects it. The tap on the stored alert has to work during that wait, and a
 * further alert has to appear once requests succeed again.
 */
import { broadcast, idbInstances, store, userFavs } from '@kovraCore';
import { expect, onTestFinished, test, vi } from 'vitest';
import * as cityLabels from '../../../core/render/labels/cityLabels';
import { setMap } from '../../../core/render/map/mapInstance';
import { showReadyMap } from '../../../tessera/testMap';
import { favs } from './favs';

test('alerts that can not be had yet come to the map by themselves, and keep nobody waiting who taps what is known', async () => {
  setMap(await showReadyMap());
  cityLabels.init();
  const value = { id: 'ridge', type: 'forecast' as const, lat: 1, lon: 0, locationName: 'Ridge' };
  const hut = { type: 'fav', lat: 3, lon: 0, title: 'Hut' } as const;
  let answer = async () => Response.json({ id: 'hut', value: hut, updated: 1 });
  const fetched = vi.spyOn(window, 'fetch').mockImplementation(() => answer());
  onTestFinished(() => fetched.mockRestore());
  store.set('user', { id: 4 } as never);
  await userFavs.add(hut);
  const known = { ...value, id: 'cliff', lat: 5, locationName: 'Cliff' };
  await idbInstances.userAlertsIdb.put('cliff', known, true);
  // Collects the reject function of each hanging request, so the test decides when they fail.
  const waiting: ((error: Error) => void)[] = [];
  answer = () => new Promise((_, reject) => void waiting.push(reject));
  favs.activate();
  onTestFinished(() => favs.deactivate());
  await expect.poll(() => favs.layer.container.textContent).toContain('Hut');
  // Makes sure that a request really hangs before the tap is tried.
  await expect.poll(() => waiting.length).toBeGreaterThan(0);
  const onOpen = vi.fn();
  broadcast.once('rqstOpen', onOpen);
  expect(favs.layer.container.textContent).toContain('Cliff');
  broadcast.emit('globe-poi-favs', {} as never, { id: 'cliff', type: 'alert' } as never);
  await expect.poll(() => onOpen.mock.calls).toMatchObject([['detail', { lat: 5, name: 'Cliff' }]]);
  // Set before the pending requests are rejected, so that whichever attempt follows already gets
  // Ridge.
  answer = async () => Response.json([{ id: 'ridge', value, updated: 1 }]);
  for (const fail of waiting) fail(new TypeError('Failed to fetch'));
  const readMarkers = () => {
    // Ends the pause before the next request.
    broadcast.emit('onResume');
    return favs.layer.container.textContent;
  };
  await expect.poll(readMarkers).toContain('Ridge');
});
