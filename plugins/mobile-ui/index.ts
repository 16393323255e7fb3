export { default } from './MobileUi.svelte';
