import type { TaskOrder, TaskReply } from './serveTasks';

interface TaskOptions<Result> {
  /** Buffers of the request that change their owner. */
  transfer?: Transferable[];
  /** Ends a task of several steps after the one that is under way. */
  signal?: AbortSignal;
  onStep?: (result: Result) => void;
}

interface WorkerTask<Result> extends TaskOptions<Result> {
  worker: Worker;
  resolve: (result: Result | undefined) => void;
  reject: (error: Error) => void;
}

/** Hands tasks to its workers in turn. They start with the first task and stay; each of them runs `serveTasks`. */
export class WorkerPool<Request, Result> {
  private readonly workers: (Worker | undefined)[] = [];
  private readonly tasks = new Map<number, WorkerTask<Result>>();
  private nextTaskId = 0;

  constructor(
    private readonly createWorker: () => Worker,
    private readonly workersToCreate = 2,
  ) {}

  /** Ends with the task's last reply. Fails when the task does, when its worker does, and where there are no workers. */
  processInWorker(request: Request, options: TaskOptions<Result> = {}): Promise<Result | undefined> {
    return new Promise((resolve, reject) => {
      const id = this.nextTaskId++;
      const worker = (this.workers[id % this.workersToCreate] ??= this.startWorker());
      worker.postMessage({ id, request } satisfies TaskOrder<Request>, options.transfer ?? []);
      this.tasks.set(id, { ...options, worker, resolve, reject });
    });
  }

  private startWorker(): Worker {
    const worker = this.createWorker();
    worker.addEventListener('message', ({ data }: MessageEvent<TaskReply<Result>>) => this.receive(data));
    worker.addEventListener('error', ({ message }) => this.dismiss(worker, message));
    return worker;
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
      task.reject(new Error(`WorkerPool: a worker has failed: ${message}`));
    }
  }
}
