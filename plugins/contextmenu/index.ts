export { default } from './MapContextMenu.svelte';
export { default as __css } from './page.css?inline';
