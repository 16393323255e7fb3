export { default as LocationPicture } from './LocationPicture.svelte';
export { default as Question } from './Question.svelte';
