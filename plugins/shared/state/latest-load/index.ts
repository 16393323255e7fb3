export { LatestLoad } from './LatestLoad.svelte';
