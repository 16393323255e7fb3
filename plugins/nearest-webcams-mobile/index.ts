export { default } from './NearestWebcamsSheet.svelte';
export { default as __css } from './page.css?inline';
