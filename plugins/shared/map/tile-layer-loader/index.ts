export { default as TileLayerLoader } from './TileLayerLoader.svelte';
