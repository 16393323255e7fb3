export { default as PinMap } from './PinMap.svelte';
