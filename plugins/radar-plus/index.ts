export { default } from './RadarPlusRoot.svelte';
export { default as __css } from './page.css?inline';
