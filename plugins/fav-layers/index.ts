export { default } from './FavLayersMenu.svelte';
export { default as __css } from './page.css?inline';
