export { default } from './LevelsRangeControl.svelte';
