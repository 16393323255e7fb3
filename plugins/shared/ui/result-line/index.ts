export { default as ResultLine } from './ResultLine.svelte';
