export { createOnce } from './createOnce';
