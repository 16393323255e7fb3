export { default as Age } from './Age.svelte';
export { keepCurrent } from './keepCurrent';
