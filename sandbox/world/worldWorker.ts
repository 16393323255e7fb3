/*
 * Runs named tasks on a worker thread: each message names a task with its arguments, and the
 * answer carries the same id with either the result or an error text.
 */
import { parentPort } from 'node:worker_threads';
import { tasks, type Tasks } from './tasks';

export interface Order {
  id: number;
  task: keyof Tasks;
  args: unknown[];
}

export type Outcome = { id: number; result: unknown } | { id: number; error: string };

parentPort!.on('message', ({ id, task, args }: Order) => {
  const run = tasks[task] as (...args: unknown[]) => unknown;
  const answer = (outcome: Outcome) => parentPort!.postMessage(outcome);
  // Calling the task inside `then` turns a synchronous throw into an error answer too.
  Promise.resolve()
    .then(() => run(...args))
    .then(
      (result) => answer({ id, result }),
      (error: unknown) => answer({ id, error: error instanceof Error ? error.stack! : String(error) }),
    );
});
