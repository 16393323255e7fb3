export { default } from './CapAlertsDetailPane.svelte';
export { default as __css } from './page.css?inline';
