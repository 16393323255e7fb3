export { default } from './ShareSheet.svelte';
export { default as __css } from './page.css?inline';
