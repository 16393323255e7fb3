export { followFavourite } from './followFavourite.svelte';
