export { multiLoad, type LoadedModels } from './multiLoad';
export { default as RainCloudsRow } from './RainCloudsRow.svelte';
