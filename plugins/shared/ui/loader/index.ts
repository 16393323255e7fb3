export { default as Loader } from './Loader.svelte';
