export { default as OutsideLink } from './OutsideLink.svelte';
