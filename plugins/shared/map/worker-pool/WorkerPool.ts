import type { TaskOrder, TaskReply, TaskWork } from './serveTasks';

interface TaskOptions<Result> {
  /** Buffers of the request that change their owner. */
  transfer?: Transferable[];
  /** Ends a task of several steps after the one that is under way. */
  signal?: AbortSignal;
  onStep?: (result: Result) => void;
}

interface WorkerTask<Request, Result> extends TaskOptions<Result> {
  worker: Worker;
  request: Request;
  resolve: (result: Result | undefined | Promise<Result | undefined>) => void;
  reject: (error: Error) => void;
}

/** Hands tasks to its workers in turn. They start with the first task and stay. */
export class WorkerPool<Request, Result> {
  private readonly workers: (Worker | undefined)[] = [];
  private readonly tasks = new Map<number, WorkerTask<Request, Result>>();
  private nextTaskId = 0;

  /** Each worker serves `work`. Without workers, as where `createWorker` gives none, the page itself does it. */
  constructor(
    private readonly work: TaskWork<Request, Result>,
    private readonly createWorker: () => Worker | undefined,
    private readonly workersToCreate = 2,
  ) {}

  /** Ends with the task's last reply. Fails when the task does, and when a worker fails that has taken buffers over. */
  processInWorker(request: Request, options: TaskOptions<Result> = {}): Promise<Result | undefined> {
    const id = this.nextTaskId++;
    const worker = (this.workers[id % this.workersToCreate] ??= this.startWorker());
    if (!worker) return this.processInPage(request, options);
    return new Promise((resolve, reject) => {
      worker.postMessage({ id, request } satisfies TaskOrder<Request>, options.transfer ?? []);
      this.tasks.set(id, { ...options, worker, request, resolve, reject });
    });
  }

  private startWorker(): Worker | undefined {
    let worker: Worker | undefined;
    try {
      worker = this.createWorker();
    } catch {
      // The scripts may come from another host than the page.
    }
    worker?.addEventListener('message', ({ data }: MessageEvent<TaskReply<Result>>) => this.receive(data));
    worker?.addEventListener('error', ({ message }) => this.dismiss(worker, message));
    return worker;
  }

  private async processInPage(
    request: Request,
    { signal, onStep }: TaskOptions<Result>,
  ): Promise<Result | undefined> {
    const task = this.work(request);
    if (task instanceof Promise) return (await task).result;
    while (!signal?.aborted) {
      const step = task.next().value;
      if (!step) break;
      onStep?.(step.result);
      // Others on the page have their turn.
      await new Promise((resolve) => setTimeout(resolve));
    }
  }

  private receive({ id, result, continues, error }: TaskReply<Result>): void {
    const task = this.tasks.get(id);
    if (!task) return;
    if (continues) {
      const isCanceled = task.signal?.aborted;
      task.worker.postMessage({ id, isCanceled } satisfies TaskOrder<Request>);
      if (!isCanceled) task.onStep?.(result!);
      return;
    }
    this.tasks.delete(id);
    if (error === undefined) task.resolve(result);
    else task.reject(new Error(error));
  }

  /** The next task starts another worker in its place. */
  private dismiss(worker: Worker, message = 'its script did not load'): void {
    worker.terminate();
    const index = this.workers.indexOf(worker);
    if (index >= 0) this.workers[index] = undefined;
    for (const [id, task] of this.tasks) {
      if (task.worker !== worker) continue;
      this.tasks.delete(id);
      if (task.transfer?.length) task.reject(new Error(`WorkerPool: a worker has failed: ${message}`));
      else task.resolve(this.processInPage(task.request, task));
    }
  }
}
