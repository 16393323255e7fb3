export { default } from './FireDangerControl.svelte';
