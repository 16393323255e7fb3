export { default as StationTypeAndName } from './StationTypeAndName.svelte';
