export { default } from './UploadViewer.svelte';
export { default as __css } from './page.css?inline';
/** At once, so that the file of whoever comes next stays on the map. */
export { dropShownFile as ondestroy } from './shownFile';
