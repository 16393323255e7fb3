export { default } from './AvalancheDangerControl.svelte';
export { default as __css } from './page.css?inline';
