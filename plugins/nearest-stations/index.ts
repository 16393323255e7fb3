export { default } from './NearestStationsList.svelte';
export { default as __css } from './page.css?inline';
