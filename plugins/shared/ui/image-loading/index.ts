export { FailedPicture } from './FailedPicture.svelte';
export { fetchImageAsDataUrl } from './fetchImageAsDataUrl';
