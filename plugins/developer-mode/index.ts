export { default } from './DeveloperMode.svelte';
