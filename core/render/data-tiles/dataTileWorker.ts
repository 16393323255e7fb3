import { loadDataTile, type LoadedDataTile } from './loadDataTile';

/** Without an address the tile is no longer wanted. */
export interface DataTileOrder {
  id: number;
  address?: string;
  /** The page's own address. */
  referrer?: string;
}

export interface DataTileDelivery {
  id: number;
  tile: LoadedDataTile;
}

const controllers = new Map<number, AbortController>();
const deliver = postMessage as (delivery: DataTileDelivery, transfer: Transferable[]) => void;

addEventListener('message', ({ data: { id, address, referrer } }: MessageEvent<DataTileOrder>) => {
  if (address === undefined) return controllers.get(id)?.abort();
  const controller = new AbortController();
  controllers.set(id, controller);
  loadDataTile(address, controller.signal, referrer)
    .catch((error: unknown): LoadedDataTile => ({ valid: false, message: String(error) }))
    .then((tile) => {
      controllers.delete(id);
      deliver({ id, tile }, tile.valid ? [tile.grid.buffer] : []);
    });
});
