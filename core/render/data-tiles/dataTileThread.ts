import { addTileAuthParams } from '../../foundation/network/authParams';
import type { DataTileDelivery, DataTileOrder } from './dataTileWorker';
import { canWorkersReadPictures } from './imageFetch';
import { loadDataTile, type LoadedDataTile, type TileAddress } from './loadDataTile';

interface Waiting {
  tile: TileAddress;
  signal: AbortSignal;
  resolve: (tile: LoadedDataTile | Promise<LoadedDataTile>) => void;
}

/** Null where the browser has no worker that can read pictures. */
let worker: Worker | null | undefined;
const waiting = new Map<number, Waiting>();
let lastId = 0;

/** From here on the page itself does the work. */
function giveUp(): void {
  worker?.terminate();
  worker = null;
  const orders = [...waiting.values()];
  waiting.clear();
  for (const { tile, signal, resolve } of orders) resolve(loadDataTile(tile, signal));
}

/** Starts the thread that fetches and reads data tiles, so that nothing on the page holds them up. */
export function startDataTileThread(): void {
  if (worker !== undefined) return;
  worker = null;
  if (!canWorkersReadPictures()) return;
  try {
    worker =
      globalThis.K?.dataTileWorker ??
      new Worker(new URL('./dataTileWorker.ts', import.meta.url), { type: 'module' });
  } catch {
    // The scripts may come from another host than the page.
    return;
  }
  worker.addEventListener('error', giveUp);
  worker.addEventListener('message', ({ data: { id, tile } }: MessageEvent<DataTileDelivery>) => {
    waiting.get(id)?.resolve(tile);
    waiting.delete(id);
  });
}

/** Fetches a data tile and reads its numbers. */
export function requestDataTile(url: string, signal: AbortSignal): Promise<LoadedDataTile> {
  startDataTileThread();
  const tile: TileAddress = { url, address: addTileAuthParams(url), referrer: location.href };
  if (!worker) return loadDataTile(tile, signal);
  const id = ++lastId;
  const send = (order: DataTileOrder) => worker?.postMessage(order);
  return new Promise((resolve) => {
    const onAbort = () => {
      if (!waiting.delete(id)) return;
      send({ id });
      resolve({ valid: false, message: 'Aborted' });
    };
    waiting.set(id, {
      tile,
      signal,
      resolve: (loaded) => {
        signal.removeEventListener('abort', onAbort);
        resolve(loaded);
      },
    });
    signal.addEventListener('abort', onAbort);
    send({ id, tile });
  });
}
