export { serveTasks, type TaskStep, type TaskWork } from './serveTasks';
export { WorkerPool } from './WorkerPool';
