export { default as FlyingConditions } from './FlyingConditions.svelte';
