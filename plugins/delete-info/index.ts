export { default } from './DeleteInfoPane.svelte';
