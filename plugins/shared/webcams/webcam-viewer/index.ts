export { openWebcamDetail } from './openWebcamDetail';
export { default as WebcamViewer } from './WebcamViewer.svelte';
export { WebcamViewerState } from './WebcamViewerState.svelte';
