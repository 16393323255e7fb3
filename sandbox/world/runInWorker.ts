import { availableParallelism } from 'node:os';
import { setFlagsFromString } from 'node:v8';
import { Worker } from 'node:worker_threads';
import { bundleWorker } from './bundleWorker';
import { hourMs } from './atmosphere/systems';
import type { Tasks } from './tasks';
import { getTerrain } from './terrain';
import { forgetTimes, worldMemory } from './worldMemory';
import type { Order, Outcome } from './worldWorker';

interface Waiting {
  resolve: (result: unknown) => void;
  reject: (error: Error) => void;
}

interface RunningWorker {
  thread: Worker;
  waiting: Map<number, Waiting>;
  /** Ends the worker when it has had nothing to do for long. */
  end?: NodeJS.Timeout;
}

const idleMs = 10 * 60_000;
const count = Math.max(1, Math.min(4, Math.floor(availableParallelism() / 2)));
// Unit tests run many small servers side by side, where workers of their own cost more than they bring.
const staysInThread = process.env.VITEST_WORKER_ID !== undefined;
const workers: (RunningWorker | undefined)[] = [];

// The development server loads this module again after each change; the workers of the last time run old code.
const shared = globalThis as { sampleWorldThreads?: (RunningWorker | undefined)[] };
shared.sampleWorldThreads?.forEach(endWorker);
shared.sampleWorldThreads = workers;

let lastId = 0;

function endWorker(worker: RunningWorker | undefined) {
  clearTimeout(worker?.end);
  void worker?.thread.terminate();
}

/** Workers never keep the server running; those with orders do. */
function setBusy(worker: RunningWorker, isBusy: boolean) {
  worker.thread[isBusy ? 'ref' : 'unref']();
  clearTimeout(worker.end);
  if (isBusy) return;
  worker.end = setTimeout(() => {
    const index = workers.indexOf(worker);
    if (index >= 0) workers[index] = undefined;
    endWorker(worker);
  }, idleMs);
  worker.end.unref();
}

/** The file that the workers run. */
let workerFile: Promise<string> | undefined;

function startWorker(index: number, file: string): RunningWorker {
  // Without it the optimiser gives up too early on functions as long as those of the weather.
  setFlagsFromString('--max-inlined-bytecode-size-cumulative=8000');
  getTerrain();
  if (!workers.some(Boolean)) forgetTimes();
  const thread = new Worker(file, {
    execArgv: [],
    workerData: { worldMemory },
    // On a large machine a heap that has no limit is hardly ever swept.
    resourceLimits: { maxOldGenerationSizeMb: 512 },
  });
  const worker: RunningWorker = { thread, waiting: new Map() };
  thread.on('message', (outcome: Outcome) => {
    const order = worker.waiting.get(outcome.id);
    worker.waiting.delete(outcome.id);
    if (!worker.waiting.size) setBusy(worker, false);
    if ('error' in outcome) return order?.reject(new Error(outcome.error));
    const { result } = outcome;
    // Buffers arrive as plain arrays of bytes.
    order?.resolve(
      result instanceof Uint8Array
        ? Buffer.from(result.buffer, result.byteOffset, result.byteLength)
        : result,
    );
  });
  const dismiss = (error: Error) => {
    if (workers[index] === worker) workers[index] = undefined;
    for (const { reject } of worker.waiting.values()) reject(error);
    worker.waiting.clear();
  };
  thread.on('error', dismiss);
  thread.on('exit', (code) => dismiss(new Error(`A worker of the sample world ended with code ${code}`)));
  return worker;
}

/** A worker that runs already and has nothing to do is better than one that must start. */
function chooseWorker(preferred: number, file: string): RunningWorker {
  const idle = workers.find((worker) => worker?.waiting.size === 0);
  return workers[preferred] ?? idle ?? (workers[preferred] = startWorker(preferred, file));
}

/** Keys of the workers that have nothing to do. */
export const findIdleWorkers = (): number[] =>
  [...workers.keys()].filter((index) => workers[index]?.waiting.size === 0);

/**
 * Works out a part of the sample world beside the server's own thread. Orders with the same `key` go to the same
 * worker, which still knows the ground and the winds of the last ones.
 */
export async function runInWorker<T extends keyof Tasks>(
  task: T,
  key: number,
  ...args: Parameters<Tasks[T]>
): Promise<Awaited<ReturnType<Tasks[T]>>> {
  if (staysInThread) {
    const { tasks } = await import('./tasks');
    const run = tasks[task] as (...args: unknown[]) => unknown;
    return (await run(...args)) as Awaited<ReturnType<Tasks[T]>>;
  }
  const worker = chooseWorker(Math.abs(key) % count, await (workerFile ??= bundleWorker()));
  return new Promise<Awaited<ReturnType<Tasks[T]>>>((resolve, reject) => {
    const id = ++lastId;
    worker.waiting.set(id, { resolve: resolve as Waiting['resolve'], reject });
    setBusy(worker, true);
    worker.thread.postMessage({ id, task, args } satisfies Order);
  });
}

/**
 * Starts the workers, lets them draw a first tile each and then work out the winds that forecasts need, so that the
 * first weather asked for comes fast.
 */
export async function warmUpWorkers(now: number) {
  const ts = Math.floor(now / hourMs) * hourMs;
  const warmUp = async (index: number) => {
    const file = await (workerFile ??= bundleWorker());
    workers[index] ??= startWorker(index, file);
    const tile = { z: 2, x: index % 4, y: 1 };
    const request = {
      file: 'rainlogptype2',
      level: 'surface',
      accumulatedHours: 0,
      marks: 'blue',
      ...tile,
    } as const;
    await runInWorker('drawDataTile', index, { directory: 'forecast/ecmwf-hres', refTs: ts, ts, ...request });
    // Air is followed back for up to two days; most forecasts reach ten days ahead.
    for (let hour = 4 * index - 52; hour < 250; hour += 4 * count) {
      await runInWorker('prepareSteering', index, ts + hour * hourMs);
    }
  };
  try {
    await Promise.all(Array.from({ length: count }, (_, index) => warmUp(index)));
  } catch (error) {
    console.error('sandbox: a worker of the sample world did not start', error);
  }
}
