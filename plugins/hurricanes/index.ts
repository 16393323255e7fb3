export { default } from './HurricanesPane.svelte';
export { default as __css } from './page.css?inline';
