export { scrollByWheel } from './scrollByWheel';
