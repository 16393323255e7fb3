export { clickOutside } from './clickOutside';
