export { default } from './AirportPane.svelte';
export { default as __css } from './page.css?inline';
