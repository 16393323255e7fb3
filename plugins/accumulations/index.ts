export { default } from './AccumulationsControl.svelte';
