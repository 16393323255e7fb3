/** A task begins with its request; later orders ask for its next step or end it. */
export interface TaskOrder<Request> {
  id: number;
  request?: Request;
  isCanceled?: boolean;
}

export interface TaskReply<Result> {
  id: number;
  result?: Result;
  /** The worker waits to be asked for the next step. */
  continues?: boolean;
  error?: string;
}

export interface TaskStep<Result> {
  result: Result;
  /** Buffers of the result that change their owner. */
  transfer: Transferable[];
}

/** Answers once with a promise, or step by step with an iterator. */
export type TaskWork<Request, Result> = (
  request: Request,
) => Promise<TaskStep<Result>> | Iterator<TaskStep<Result>, void>;

/** The worker's side of a `WorkerPool`. */
export function serveTasks<Request, Result>(work: TaskWork<Request, Result>): void {
  const reply = postMessage as (reply: TaskReply<Result>, transfer?: Transferable[]) => void;
  const running = new Map<number, Iterator<TaskStep<Result>, void>>();

  async function serve({ id, request, isCanceled }: TaskOrder<Request>): Promise<void> {
    const task = request === undefined ? running.get(id) : work(request);
    running.delete(id);
    if (task instanceof Promise) {
      const { result, transfer } = await task;
      return reply({ id, result }, transfer);
    }
    const step = isCanceled ? undefined : task?.next().value;
    if (!task || !step) return reply({ id });
    running.set(id, task);
    reply({ id, result: step.result, continues: true }, step.transfer);
  }

  addEventListener('message', ({ data: order }: MessageEvent<TaskOrder<Request>>) => {
    serve(order).catch((error: unknown) => reply({ id: order.id, error: String(error) }));
  });
}
