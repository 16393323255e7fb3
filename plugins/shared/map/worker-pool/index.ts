export { serveTasks, type TaskStep } from './serveTasks';
export { WorkerPool } from './WorkerPool';
