export { type Answer, LatestLoad } from './LatestLoad.svelte';
export { NewestRun } from './NewestRun';
export type { Retryable } from './Retryable';
