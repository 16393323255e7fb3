export { default } from './SearchInput.svelte';
