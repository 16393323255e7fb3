export { default as NearestWebcams } from './NearestWebcams.svelte';
export { default as WebcamPicture } from './WebcamPicture.svelte';
