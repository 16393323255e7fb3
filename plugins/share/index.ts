export { default } from './ShareSheet.svelte';
