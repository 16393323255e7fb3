export { default } from './AvalancheDangerControl.svelte';
