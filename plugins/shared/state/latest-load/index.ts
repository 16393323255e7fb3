export { LatestLoad } from './LatestLoad.svelte';
export { NewestRun } from './NewestRun';
