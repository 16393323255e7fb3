export { default } from './DetailPane.svelte';
export { default as __css } from './page.css?inline';
