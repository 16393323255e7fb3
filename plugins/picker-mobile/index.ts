export { default } from './MobilePicker.svelte';
export { default as __css } from './page.css?inline';
