import { authParams, http, semaphore } from '@kovraCore';

const tileImageSemaphore = new semaphore.Semaphore(16);
const timeLimitMs = 30_000;

/** Loads a picture with its bytes untouched; the caller closes it. Its errors hold no query, and so no token. */
export async function decodeTileImage(
  url: string,
  { signal, cache }: RequestInit = {},
): Promise<ImageBitmap> {
  await tileImageSemaphore.enter();
  const controller = new AbortController();
  const abort = () => controller.abort();
  const timer = setTimeout(abort, timeLimitMs);
  signal?.addEventListener('abort', abort);
  try {
    signal?.throwIfAborted();
    const response = await fetch(authParams.addTileAuthParams(url), {
      headers: { Accept: http.acceptHeader },
      signal: controller.signal,
      cache,
    });
    if (!response.ok) throw new RangeError(String(response.status));
    const blob = await response.blob();
    return await createImageBitmap(blob, { colorSpaceConversion: 'none', premultiplyAlpha: 'none' });
  } catch (error) {
    // What the browser says of a request may hold its whole address.
    const reason = error instanceof RangeError ? error.message : (error as Error).name;
    // eslint-disable-next-line preserve-caught-error
    throw new Error(`Failed to load image: ${url.split('?')[0]} (${reason})`);
  } finally {
    clearTimeout(timer);
    signal?.removeEventListener('abort', abort);
    tileImageSemaphore.exit();
  }
}
