/*
 * Checks when the fire layer reports that it is loading, as seen through `tileLayerLoaderPresent`.
 * The server is switched between empty answers and status 503, and the loader must show while
 * fires are missing or too old, then go once answers return. Two cases are tried: zoom 9 revisited
 * after zoom 8, and the same zoom eight hours later.
 */
import { broadcast, products, store, utils } from '@kovraCore';
import { expect, onTestFinished, test, vi } from 'vitest';
import { markMapInitialized, setMap } from '../../../core/render/map/mapInstance';
import { showReadyMap } from '../../../tessera/testMap';
import { firespots } from './firespots';

test('fires are awaited again after a night, and at a zoom that comes back: the other had only the strong ones', async () => {
  const map = await showReadyMap({ zoom: 9 });
  setMap(map);
  markMapInitialized();
  const run = vi.spyOn(products.activeFires, 'getRefTime').mockResolvedValue('2026010100');
  let isBroken = false;
  const fetched = vi.spyOn(window, 'fetch').mockImplementation(async () => {
    return isBroken ? new Response('', { status: 503 }) : Response.json({});
  });
  onTestFinished(() => void vi.restoreAllMocks());
  firespots.activate();
  onTestFinished(() => firespots.deactivate());
  const isLoading = () => store.get('tileLayerLoaderPresent');
  const zoomTo = async (zoom: number) => {
    // Counted before the move, so that earlier requests can't satisfy the poll.
    const count = fetched.mock.calls.length;
    map.setView([50, 15], zoom, { animate: false });
    await expect.poll(() => fetched.mock.calls.length).toBeGreaterThan(count);
  };
  await expect.poll(() => fetched.mock.calls.length).toBeGreaterThan(0);
  await expect.poll(isLoading).toBe(false);
  await zoomTo(8);
  await expect.poll(isLoading).toBe(false);
  const expectAwaited = async (newRun: string, ask: () => unknown) => {
    // Requests must fail before `ask` causes them; a quick answer could hide the loading state.
    isBroken = true;
    run.mockResolvedValue(newRun);
    await ask();
    await expect.poll(isLoading).toBe(true);
    isBroken = false;
    // Ends the pause before the next request.
    const isLoadingAfterReturn = () => {
      broadcast.emit('onResume');
      return isLoading();
    };
    await expect.poll(isLoadingAfterReturn).toBe(false);
  };
  await expectAwaited('2026010101', () => zoomTo(9));
  // Just `Date` is faked, so timers and polls still run. Eight hours exceed the one hour for which
  // loaded fires count as present.
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 8 * utils.tsHour });
  onTestFinished(() => void vi.useRealTimers());
  await expectAwaited('2026010109', () => broadcast.emit('onResume'));
});
