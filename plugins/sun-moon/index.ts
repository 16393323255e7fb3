export { default } from './SunMoonPanel.svelte';
export { default as __css } from './page.css?inline';
