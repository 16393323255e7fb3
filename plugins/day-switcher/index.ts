export { default } from './DaySwitcherControl.svelte';
