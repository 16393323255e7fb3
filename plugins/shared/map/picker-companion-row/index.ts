export { pickerWindRow, pickerWindRowPlaceholder } from './pickerWindRow';
export { ValueWriter } from './ValueWriter';
