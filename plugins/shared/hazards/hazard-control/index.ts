export { default as HazardControl } from './HazardControl.svelte';
