export { default as EmbeddedMeteogram } from './EmbeddedMeteogram.svelte';
