export { default as Loader } from './Loader.svelte';
export { default as Spinner } from './Spinner.svelte';
