export { Lateness } from './Lateness.svelte';
export { pickerWindRow, pickerWindRowPlaceholder } from './pickerWindRow';
export { ValueWriter } from './ValueWriter';
