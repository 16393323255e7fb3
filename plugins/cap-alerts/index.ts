export { default } from './CapAlertsControl.svelte';
export { default as __css } from './page.css?inline';
