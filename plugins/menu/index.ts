export { default } from './MainMenu.svelte';
export { default as __css } from './page.css?inline';
