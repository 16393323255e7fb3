export { default } from './StationPane.svelte';
export { default as __css } from './page.css?inline';
/** Runs as the screen starts to move out, before its component goes. */
export { stopLoading as ondestroy } from './loadStation';
