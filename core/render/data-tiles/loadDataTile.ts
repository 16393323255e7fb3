import { failWhenStalled } from '../../foundation/network/stalling';
import { isFinalStatus } from '../../foundation/network/statuses';
import {
  type DataTileHeader,
  decodedTileDataSize,
  decodeHeader,
  decodeImageBytesCompact,
  processHeader,
} from './dataTileBytes';
import { type DecodedImage, getImageData, rawDataToCanvasImageSource } from './imageFetch';
import { findPicture, keepPicture } from './keptPictures';

/** What the weather-image server expects of this app. */
const acceptHeader = 'hvovcwtlxsy/goyg skkigi/2429hxy7lr3';

export const decodeFailed = 'tile invalid: decode failed';

export interface Failure {
  valid: false;
  message: string;
  /** No server has answered. */
  isUnanswered?: boolean;
  /** The server has no such tile. */
  isFinal?: boolean;
}

/** `lifetimeMs`: for how long the server allows it to be kept. */
export type FetchResult = { valid: true; blob: Blob; lifetimeMs?: number } | Failure;

/** A tile by its own address, and by that under which it is asked for, which also tells who asks. */
export interface TileAddress {
  url: string;
  address: string;
  /** The page, for whom a worker asks. */
  referrer?: string;
}

export type LoadedDataTile =
  | { valid: true; header: DataTileHeader; grid: Uint8Array<ArrayBuffer> }
  | (Failure & { decodingError?: string });

/** Addresses whose last answer was no picture: the browser may have kept it. */
const broken = new Set<string>();

export const noteBroken = (address: string): void => void broken.add(address);

function readLifetimeMs(headers: Headers): number {
  const rules = headers.get('cache-control') ?? '';
  const seconds = /no-store|no-cache/.test(rules) ? 0 : Number(/max-age=(\d+)/.exec(rules)?.[1] ?? 0);
  return 1000 * (seconds - Number(headers.get('age') ?? 0));
}

export async function fetchBlob(
  address: string,
  signal?: AbortSignal,
  referrer?: string,
): Promise<FetchResult> {
  const cache = broken.delete(address) ? 'reload' : 'default';
  try {
    const response = await failWhenStalled(
      fetch(address, { signal, referrer, cache, headers: { Accept: acceptHeader } }),
    );
    const { status, statusText, headers } = response;
    if (status !== 200) {
      return { valid: false, message: `Got status ${status} ${statusText}`, isFinal: isFinalStatus(status) };
    }
    return {
      valid: true,
      blob: await failWhenStalled(response.blob()),
      lifetimeMs: readLifetimeMs(headers),
    };
  } catch (error) {
    const message = (error as Error | undefined)?.message;
    const text = `Got exception: ${String(error)} Message: ${message}`;
    return { valid: false, message: text, isUnanswered: true };
  }
}

/** Fetches a data tile, unless it was kept, and reads its numbers. Runs in a worker, too, so it may not touch the page. */
export async function loadDataTile(
  { url, address, referrer }: TileAddress,
  signal: AbortSignal,
): Promise<LoadedDataTile> {
  const kept = broken.has(address) ? undefined : await findPicture(url);
  const fetched: FetchResult = kept
    ? { valid: true, blob: kept }
    : await fetchBlob(address, signal, referrer);
  if (!fetched.valid) return fetched;
  const { blob, lifetimeMs } = fetched;
  let image: DecodedImage;
  try {
    image = await rawDataToCanvasImageSource(blob);
  } catch (error) {
    noteBroken(address);
    return { valid: false, message: decodeFailed, decodingError: (error as Error).message };
  }
  if (lifetimeMs) void keepPicture(url, blob, lifetimeMs);
  try {
    if (signal.aborted) return { valid: false, message: 'Aborted' };
    // A server sends a single pixel where it has nothing.
    if (image.width < decodedTileDataSize) return { valid: false, message: 'No data', isFinal: true };
    const pixels = await getImageData(image);
    return {
      valid: true,
      header: processHeader(decodeHeader(pixels, image.width)),
      grid: decodeImageBytesCompact(pixels),
    };
  } finally {
    if ('close' in image) image.close();
  }
}
