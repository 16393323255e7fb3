export { default as PickerButtons } from './PickerButtons.svelte';
