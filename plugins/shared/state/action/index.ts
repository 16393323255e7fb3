export { Action } from './Action.svelte';
