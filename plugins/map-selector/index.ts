export { default } from './MapSelector.svelte';
export { default as __css } from './page.css?inline';
