export { default } from './ProgressBarControl.svelte';
