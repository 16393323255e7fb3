import { authParams, http, renderUtils, semaphore, type imageFetch } from '@kovraCore';

const tileImageSemaphore = new semaphore.Semaphore(16);
const longestSilenceMs = 30_000;
/** When bytes of any picture came last: on a slow line they hold each other up. */
let heardAt = -Infinity;

const createListener = () =>
  new TransformStream<Uint8Array, Uint8Array>({
    transform(chunk, output) {
      heardAt = performance.now();
      output.enqueue(chunk);
    },
  });

/** Calls back once no bytes have come for so long; the answer calls that off. */
function watchSilence(longestMs: number, onSilence: () => void): () => void {
  const check = () => {
    const silentMs = performance.now() - heardAt;
    if (silentMs >= longestMs) onSilence();
    else timer = setTimeout(check, longestMs - silentMs);
  };
  let timer = setTimeout(check, longestMs);
  return () => clearTimeout(timer);
}

/** Yields what makes room for the next one, also when it is called twice. */
async function enterQueue(): Promise<() => void> {
  await tileImageSemaphore.enter();
  let isIn = true;
  return () => {
    if (isIn) tileImageSemaphore.exit();
    isIn = false;
  };
}

async function fetchTileBitmap(url: string, { signal, cache }: RequestInit): Promise<ImageBitmap | null> {
  const response = await fetch(url, { headers: { Accept: http.acceptHeader }, signal, cache });
  if (response.status === 204 || response.status === 404) return null;
  if (!response.ok) throw new RangeError(String(response.status));
  const blob = await new Response(response.body?.pipeThrough(createListener()), response).blob();
  return createImageBitmap(blob, { colorSpaceConversion: 'none', premultiplyAlpha: 'none' });
}

/** For browsers that have no bitmaps; these don't tell why there is no picture. */
function loadTileImageElement(url: string, { signal }: RequestInit): Promise<HTMLImageElement> {
  const image = new Image();
  image.crossOrigin = 'anonymous';
  return new Promise((done, fail) => {
    signal?.addEventListener('abort', () => {
      image.src = '';
      fail(new DOMException('The operation was aborted.', 'AbortError'));
    });
    image.onload = () => done(image);
    image.onerror = () => fail(new TypeError('The image cannot be loaded.'));
    image.src = url;
  });
}

interface TileRequest extends RequestInit {
  /** The picture keeps its user waiting though the line is free. */
  onSilence?: () => void;
}

/**
 * Loads a picture with its bytes untouched; the caller releases it. Null where the server has none, or just a pixel in
 * its place. Its errors hold no query, and so no token, and as their cause the status or the kind of failure.
 */
export async function decodeTileImage(
  url: string,
  { signal, cache, onSilence = () => {} }: TileRequest = {},
): Promise<imageFetch.DecodedImage | null> {
  const controller = new AbortController();
  const abort = () => controller.abort();
  let leave = () => {};
  // Behind silent requests this one keeps its user waiting, too.
  const watches = [watchSilence(renderUtils.longestStandInMs, onSilence)];
  signal?.addEventListener('abort', abort);
  try {
    leave = await enterQueue();
    signal?.throwIfAborted();
    watches.push(watchSilence(renderUtils.longestStandInMs, leave), watchSilence(longestSilenceMs, abort));
    const load = typeof createImageBitmap === 'undefined' ? loadTileImageElement : fetchTileBitmap;
    const image = await load(authParams.addTileAuthParams(url), { signal: controller.signal, cache });
    if (!image || image.width > 1) return image;
    releaseTileImage(image);
    return null;
  } catch (error) {
    // What the browser says of a request may hold its whole address.
    const cause = error instanceof RangeError ? error.message : (error as Error).name;
    // eslint-disable-next-line preserve-caught-error
    throw new Error(`Failed to load image: ${url.split('?')[0]} (${cause})`, { cause });
  } finally {
    for (const endWatch of watches) endWatch();
    signal?.removeEventListener('abort', abort);
    leave();
  }
}

export function releaseTileImage(image: imageFetch.DecodedImage | null): void {
  if (image && 'close' in image) image.close();
}
