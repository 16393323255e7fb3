import { longFileReaders, type LongFileOrder } from './longFiles';

type Result<Kind extends LongFileOrder['kind']> = ReturnType<(typeof longFileReaders)[Kind]>;

function readInWorker(order: LongFileOrder, signal?: AbortSignal): Promise<unknown> {
  return new Promise((resolve, reject) => {
    const worker = new Worker(new URL('./longFileWorker.ts', import.meta.url), { type: 'module' });
    const end = () => worker.terminate();
    worker.addEventListener('message', ({ data }) => (end(), resolve(data)));
    worker.addEventListener('error', (event) => (end(), reject(event)));
    signal?.addEventListener('abort', () => (end(), reject(signal.reason)));
    worker.postMessage(order);
  });
}

/** Keeps the page free for other things. Fails when the reader does, and with the signal's reason. */
export async function readLongFile<Kind extends LongFileOrder['kind']>(
  kind: Kind,
  text: string,
  signal?: AbortSignal,
): Promise<Result<Kind>> {
  try {
    return (await readInWorker({ kind, text }, signal)) as Result<Kind>;
  } catch {
    signal?.throwIfAborted();
    // The scripts may come from another host than the page; and a damaged file tells its fault here.
    return longFileReaders[kind](text) as Result<Kind>;
  }
}
