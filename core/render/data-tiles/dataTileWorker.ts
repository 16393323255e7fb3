/*
 * Loads data tiles away from the page's thread: an order with a tile starts a load, one with a
 * bare id aborts it, and a failure is delivered as an invalid tile.
 */
import { loadDataTile, type LoadedDataTile, type TileAddress } from './loadDataTile';

/** Without a tile it is no longer wanted. */
export interface DataTileOrder {
  id: number;
  tile?: TileAddress;
}

export interface DataTileDelivery {
  id: number;
  tile: LoadedDataTile;
}

const controllers = new Map<number, AbortController>();
const deliver = postMessage as (delivery: DataTileDelivery, transfer: Transferable[]) => void;

addEventListener('message', ({ data: { id, tile: wanted } }: MessageEvent<DataTileOrder>) => {
  if (!wanted) return controllers.get(id)?.abort();
  const controller = new AbortController();
  controllers.set(id, controller);
  loadDataTile(wanted, controller.signal)
    .catch((error: unknown): LoadedDataTile => ({ valid: false, message: String(error) }))
    .then((tile) => {
      controllers.delete(id);
      // The grid's buffer is moved, not copied, so nothing here can read it afterwards.
      deliver({ id, tile }, tile.valid ? [tile.grid.buffer] : []);
    });
});
