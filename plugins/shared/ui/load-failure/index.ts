export { default as LoadFailure } from './LoadFailure.svelte';
