export { default } from './RhPaneTop.svelte';
export { default as __css } from './page.css?inline';
