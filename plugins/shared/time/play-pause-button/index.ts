export { default as PlayPauseButton } from './PlayPauseButton.svelte';
