import { addProtocol } from '@tessera';
import { lruCache } from '../../foundation/network/lruCache';

export interface RewrittenTile {
  /** The real address; an empty one asks for no tile. */
  modifiedUrl: string;
  [detail: string]: unknown;
}

type RewriteUrl = (url: string, protocol: string) => RewrittenTile;
type TransformTile<Data> = (body: Blob, tile: RewrittenTile) => Promise<Data> | Data;

interface Flight {
  result: Promise<unknown>;
  controller: AbortController;
  waiting: number;
}

const cachedTiles = 64;
const tiles = new lruCache<{ data: unknown }>(cachedTiles);
const flights = new Map<string, Flight>();

/** Waits with the others for a tile; its request ends when nobody waits any more. */
async function join(flight: Flight, signal: AbortSignal): Promise<unknown> {
  flight.waiting++;
  let leave = () => {};
  const left = new Promise<never>((_, reject) => {
    leave = () => {
      if (--flight.waiting === 0) flight.controller.abort();
      reject(new DOMException('The tile is no longer wanted.', 'AbortError'));
    };
    if (signal.aborted) leave();
    else signal.addEventListener('abort', leave, { once: true });
  });
  try {
    return await Promise.race([flight.result, left]);
  } finally {
    signal.removeEventListener('abort', leave);
  }
}

/**
 * Serves the tiles of an engine's source through an address scheme of the caller's own. With `hasEmptyRedirect`, a
 * server that leads to a tile named "empty." gets the fallback shown in its place.
 */
export function registerCustomTileProtocol<Data = ArrayBuffer>(
  protocol: string,
  rewrite: RewriteUrl,
  transform?: TransformTile<Data>,
  fallback?: Data,
  hasEmptyRedirect = false,
): void {
  async function fetchTile(tile: RewrittenTile, signal: AbortSignal): Promise<unknown> {
    try {
      const response = await fetch(tile.modifiedUrl, { signal });
      if (response.status !== 200) return fallback;
      if (transform) return await transform(await response.blob(), tile);
      const isEmpty = hasEmptyRedirect && response.redirected && response.url.includes('empty.');
      return isEmpty && fallback !== undefined ? fallback : await response.arrayBuffer();
    } catch (error) {
      // Nobody waits, and the tile may be fine the next time.
      if (signal.aborted) throw error;
      return fallback;
    }
  }

  addProtocol(protocol, async ({ url }, { signal }) => {
    const tile = rewrite(url, protocol);
    if (!tile.modifiedUrl) return { data: fallback ?? null };
    const key = `${protocol}_${tile.modifiedUrl}`;
    const known = tiles.get(key);
    if (known) return { data: known.data };

    let flight = flights.get(key);
    if (!flight || flight.controller.signal.aborted) {
      const controller = new AbortController();
      const started: Flight = {
        controller,
        waiting: 0,
        result: fetchTile(tile, controller.signal).finally(() => {
          if (flights.get(key) === started) flights.delete(key);
        }),
      };
      // Whoever waits hears of a failure; without anybody it is none.
      started.result.catch(() => {});
      flight = started;
      flights.set(key, flight);
    }
    const data = await join(flight, signal);
    if (data === undefined || data === null) {
      throw new Error(`Failed to load tile image for url: ${tile.modifiedUrl}`);
    }
    tiles.put(key, { data });
    return { data };
  });
}
