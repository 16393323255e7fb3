export { default as PlayPauseButton } from './PlayPauseButton.svelte';
export { default as PlayButton } from './PlayButton.svelte';
