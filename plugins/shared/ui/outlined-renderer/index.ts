export { OutlinedRenderer } from './OutlinedRenderer';
