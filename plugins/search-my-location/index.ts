export { default } from './MyLocationPanel.svelte';
export { default as __css } from './page.css?inline';
