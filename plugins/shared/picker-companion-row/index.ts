export { pickerWindRow, pickerWindRowPlaceholder } from './pickerWindRow';
export { turnArrow } from './turnArrow';
