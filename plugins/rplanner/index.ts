export { default } from './RoutePlanner.svelte';
export { default as __css } from './page.css?inline';
/** Runs as the screen starts to move out, before its component goes. */
export { stopPlanner as ondestroy } from './openPlanner';
