export { default as Collapsible } from './Collapsible.svelte';
