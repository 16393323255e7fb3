export { default } from './EmbedControls.svelte';
export { default as __css } from './page.css?inline';
