import type { TesseraMap } from '@tessera';
import {
  addBaseMap,
  createPreviewMap,
  removePreviewMap,
  resizePreviewMap,
  takeSnapshot,
  type PreviewMap,
} from './previewMap';

export interface MapPreviewRequest {
  /** In CSS pixels. */
  width: number;
  height: number;
  signal?: AbortSignal;
  /** Sets the camera, which stays as the request before left it, and adds layers. */
  setup: (map: TesseraMap) => void | Promise<void>;
  /** Takes away what `setup` added; it also runs where that did not. */
  teardown?: (map: TesseraMap) => void;
}

/** The request was withdrawn before its picture was begun. */
export class PreviewAbortError extends Error {
  override name = 'PreviewAbortError';
  override message = 'map preview aborted';
}

export class MapPreviewAbortError extends Error {
  override name = 'MapPreviewAbortError';
  override message = 'map preview generation aborted';
}

const limitMs = 5000;
/** A list that is being scrolled finds the map still there. */
const keepMs = 5000;

let preview: PreviewMap | undefined;
/** A device that could not make the map is not asked again. */
let creationFailure: { error: unknown } | undefined;
let lastTurn: Promise<unknown> = Promise.resolve();
let openRequests = 0;
let disposeTimer: ReturnType<typeof setTimeout> | undefined;

function dispose(): void {
  if (preview) removePreviewMap(preview);
  preview = undefined;
}

/** Waits for the engine's events in their order, and reads the result within the last one. */
function waitForEngine<Result>(
  { map: { engineMap } }: PreviewMap,
  events: string[],
  read: () => Result,
  signal?: AbortSignal,
): Promise<Result> {
  return new Promise((resolve, reject) => {
    let index = 0;
    const timer = setTimeout(() => fail(new Error(`map preview timed out after ${limitMs}ms`)), limitMs);
    const onAbort = () => fail(new MapPreviewAbortError());

    function stop() {
      clearTimeout(timer);
      signal?.removeEventListener('abort', onAbort);
      for (const event of events) engineMap.off(event, next);
    }
    function fail(error: Error) {
      stop();
      reject(error);
    }
    function next() {
      const event = events[index++];
      if (event) {
        engineMap.once(event, next);
        return engineMap.triggerRepaint();
      }
      stop();
      try {
        resolve(read());
      } catch (cause) {
        reject(new Error('Failed to build map preview', { cause }));
      }
    }

    if (signal?.aborted) return onAbort();
    signal?.addEventListener('abort', onAbort);
    next();
  });
}

async function acquireMap(width: number, height: number): Promise<PreviewMap> {
  if (creationFailure) throw creationFailure.error;
  if (preview) {
    resizePreviewMap(preview, width, height);
    return preview;
  }
  try {
    preview = createPreviewMap(width, height);
  } catch (error) {
    creationFailure = { error };
    throw error;
  }
  const created = preview;
  try {
    await waitForEngine(created, ['load'], () => addBaseMap(created));
  } catch (error) {
    dispose();
    throw error;
  }
  return created;
}

async function draw({ width, height, signal, setup, teardown }: MapPreviewRequest): Promise<HTMLElement> {
  if (signal?.aborted) throw new PreviewAbortError();
  const acquired = await acquireMap(width, height);
  try {
    if (signal?.aborted) throw new PreviewAbortError();
    await setup(acquired.map);
    return await waitForEngine(acquired, ['idle', 'render'], () => takeSnapshot(acquired), signal);
  } catch (cause) {
    throw cause instanceof Error ? cause : new Error('Failed to generate map preview', { cause });
  } finally {
    try {
      teardown?.(acquired.map);
    } catch {
      // The picture is made, and the next request must have its turn.
    }
  }
}

/** A still picture of a map that fills its parent. All requests take turns on one hidden map. */
export function requestMapPreview(request: MapPreviewRequest): Promise<HTMLElement> {
  const { signal } = request;
  if (signal?.aborted) return Promise.reject(new PreviewAbortError());
  clearTimeout(disposeTimer);
  openRequests++;
  return new Promise((resolve, reject) => {
    const withdraw = () => reject(new PreviewAbortError());
    signal?.addEventListener('abort', withdraw);
    lastTurn = lastTurn.then(async () => {
      signal?.removeEventListener('abort', withdraw);
      await draw(request).then(resolve, reject);
      if (--openRequests === 0) disposeTimer = setTimeout(dispose, keepMs);
    });
  });
}
