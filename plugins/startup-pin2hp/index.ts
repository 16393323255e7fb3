export { default } from './PinnedFavourites.svelte';
