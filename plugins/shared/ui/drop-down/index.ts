export { default as DropDown, type DropDownValue } from './DropDown.svelte';
