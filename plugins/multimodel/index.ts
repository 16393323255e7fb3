export { default } from './ModelComparison.svelte';
export { default as __css } from './page.css?inline';
