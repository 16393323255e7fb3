export { default as ChoiceChips } from './ChoiceChips.svelte';
