export { default } from './NearestWebcamsWindow.svelte';
export { default as __css } from './page.css?inline';
