export { pickerWindRow, pickerWindRowPlaceholder } from './pickerWindRow';
