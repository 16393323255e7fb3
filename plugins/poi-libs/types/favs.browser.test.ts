import { broadcast, store } from '@kovraCore';
import { expect, onTestFinished, test, vi } from 'vitest';
import * as cityLabels from '../../../core/render/labels/cityLabels';
import { setMap } from '../../../core/render/map/mapInstance';
import { showReadyMap } from '../../../tessera/testMap';
import { favs } from './favs';

test('alerts that can not be had yet come to the map by themselves', async () => {
  setMap(await showReadyMap());
  cityLabels.init();
  const value = { id: 'ridge', type: 'forecast', lat: 1, lon: 0, locationName: 'Ridge' };
  let isBroken = true;
  const fetched = vi.spyOn(window, 'fetch').mockImplementation(async () => {
    if (isBroken) return new Response('', { status: 503 });
    return Response.json([{ id: 'ridge', value, updated: 1 }]);
  });
  onTestFinished(() => fetched.mockRestore());
  store.set('user', { id: 4 } as never);
  favs.activate();
  onTestFinished(() => favs.deactivate());
  await expect.poll(() => fetched.mock.calls.length).toBeGreaterThan(1);
  isBroken = false;
  const readMarkers = () => {
    // Ends the pause before the next request.
    broadcast.emit('onResume');
    return favs.layer.container.textContent;
  };
  await expect.poll(readMarkers).toContain('Ridge');
});
