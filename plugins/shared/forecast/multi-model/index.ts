export { multiLoad } from './multiLoad';
export { default as RainCloudsRow } from './RainCloudsRow.svelte';
