export { default } from './PerfOverlay.svelte';
