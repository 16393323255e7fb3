import { fork, type ChildProcess } from 'node:child_process';
import { createRequire } from 'node:module';
import { availableParallelism } from 'node:os';
import { fileURLToPath, pathToFileURL } from 'node:url';
import type { Tasks } from './tasks';
import type { Order, Outcome } from './worldWorker';

interface Waiting {
  resolve: (result: unknown) => void;
  reject: (error: Error) => void;
}

interface Worker {
  child: ChildProcess;
  waiting: Map<number, Waiting>;
  /** Ends the worker when it has had nothing to do for long. */
  end?: NodeJS.Timeout;
}

const idleMs = 10 * 60_000;
const count = Math.max(1, Math.min(4, Math.floor(availableParallelism() / 2)));
// Unit tests run many small servers side by side, where processes of their own cost more than they bring.
const staysInProcess = process.env.VITEST_WORKER_ID !== undefined;
const workers: (Worker | undefined)[] = [];

// The development server loads this module again after each change; the workers of the last time run old code.
const shared = globalThis as { sampleWorldWorkers?: (Worker | undefined)[] };
shared.sampleWorldWorkers?.forEach(endWorker);
shared.sampleWorldWorkers = workers;

let lastId = 0;

function endWorker(worker: Worker | undefined) {
  clearTimeout(worker?.end);
  if (worker?.child.connected) worker.child.disconnect();
}

/** Workers never keep the server running; those with orders do. */
function setBusy(worker: Worker, isBusy: boolean) {
  const { child } = worker;
  const turn = isBusy ? 'ref' : 'unref';
  child[turn]();
  child.channel?.[turn]();
  clearTimeout(worker.end);
  if (isBusy) return;
  worker.end = setTimeout(() => {
    const index = workers.indexOf(worker);
    if (index >= 0) workers[index] = undefined;
    endWorker(worker);
  }, idleMs);
  worker.end.unref();
}

function startWorker(index: number): Worker {
  const loader = pathToFileURL(createRequire(import.meta.url).resolve('tsx')).href;
  const child = fork(fileURLToPath(new URL('./worldWorker.ts', import.meta.url)), [], {
    // Without the second flag the optimiser gives up too early on functions as long as those of the weather.
    execArgv: ['--import', loader, '--max-inlined-bytecode-size-cumulative=8000'],
    serialization: 'advanced',
  });
  const worker: Worker = { child, waiting: new Map() };
  child.on('message', (outcome: Outcome) => {
    const order = worker.waiting.get(outcome.id);
    worker.waiting.delete(outcome.id);
    if (!worker.waiting.size) setBusy(worker, false);
    if ('error' in outcome) order?.reject(new Error(outcome.error));
    else order?.resolve(outcome.result);
  });
  const dismiss = (error: Error) => {
    if (workers[index] === worker) workers[index] = undefined;
    for (const { reject } of worker.waiting.values()) reject(error);
    worker.waiting.clear();
  };
  child.on('error', dismiss);
  child.on('exit', (code) => dismiss(new Error(`A worker of the sample world ended with code ${code}`)));
  return worker;
}

/** A worker that runs already and has nothing to do is better than one that must start. */
function chooseWorker(preferred: number): Worker {
  const idle = workers.find((worker) => worker?.waiting.size === 0);
  return workers[preferred] ?? idle ?? (workers[preferred] = startWorker(preferred));
}

/**
 * Works out a part of the sample world beside the server's own process. Orders with the same `key` go to the same
 * worker, which still knows the ground and the winds of the last ones.
 */
export async function runInWorker<T extends keyof Tasks>(
  task: T,
  key: number,
  ...args: Parameters<Tasks[T]>
): Promise<Awaited<ReturnType<Tasks[T]>>> {
  if (staysInProcess) {
    const { tasks } = await import('./tasks');
    const run = tasks[task] as (...args: unknown[]) => unknown;
    return (await run(...args)) as Awaited<ReturnType<Tasks[T]>>;
  }
  const worker = chooseWorker(Math.abs(key) % count);
  return new Promise<Awaited<ReturnType<Tasks[T]>>>((resolve, reject) => {
    const id = ++lastId;
    worker.waiting.set(id, { resolve: resolve as Waiting['resolve'], reject });
    setBusy(worker, true);
    worker.child.send({ id, task, args } satisfies Order);
  });
}

/** Starts the workers and lets them draw a first tile each, so that the first weather asked for comes fast. */
export function warmUpWorkers(now: number) {
  const ts = Math.floor(now / 3_600_000) * 3_600_000;
  for (let index = 0; index < count; index++) {
    workers[index] ??= startWorker(index);
    const tile = { z: 2, x: index % 4, y: 1 };
    const request = {
      file: 'rainlogptype2',
      level: 'surface',
      accumulatedHours: 0,
      marks: 'blue',
      ...tile,
    } as const;
    runInWorker('drawDataTile', index, { directory: 'forecast/ecmwf-hres', refTs: ts, ts, ...request }).catch(
      (error: unknown) => console.error('sandbox: a worker of the sample world did not start', error),
    );
  }
}
