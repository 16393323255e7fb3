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

export type FetchResult = { valid: true; blob: Blob } | Failure;

export type LoadedDataTile =
  | { valid: true; header: DataTileHeader; grid: Uint8Array<ArrayBuffer> }
  | (Failure & { decodingError?: string });

/** `referrer` is the page, for whom a worker asks. */
export async function fetchBlob(
  address: string,
  signal?: AbortSignal,
  referrer?: string,
): Promise<FetchResult> {
  try {
    const response = await failWhenStalled(
      fetch(address, { signal, referrer, headers: { Accept: acceptHeader } }),
    );
    const { status, statusText } = response;
    if (status !== 200) {
      return { valid: false, message: `Got status ${status} ${statusText}`, isFinal: isFinalStatus(status) };
    }
    return { valid: true, blob: await failWhenStalled(response.blob()) };
  } catch (error) {
    const message = (error as Error | undefined)?.message;
    const text = `Got exception: ${String(error)} Message: ${message}`;
    return { valid: false, message: text, isUnanswered: true };
  }
}

/** Fetches a data tile and reads its numbers. Runs in a worker, too, so it may not touch the page. */
export async function loadDataTile(
  address: string,
  signal: AbortSignal,
  referrer?: string,
): Promise<LoadedDataTile> {
  const fetched = await fetchBlob(address, signal, referrer);
  if (!fetched.valid) return fetched;
  let image: DecodedImage;
  try {
    image = await rawDataToCanvasImageSource(fetched.blob);
  } catch (error) {
    return { valid: false, message: decodeFailed, decodingError: (error as Error).message };
  }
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
