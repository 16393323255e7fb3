export { default } from './RhBottomControls.svelte';
