export { followFavourite } from './followFavourite.svelte';
export { default as PlaceActionButton } from './PlaceActionButton.svelte';
