export { multiLoad } from './multiLoad';
export { multiLoadPatiently, type LoadedModels } from './multiLoadPatiently';
export { default as RainCloudsRow } from './RainCloudsRow.svelte';
