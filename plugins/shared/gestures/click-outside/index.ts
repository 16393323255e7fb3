export { clickOutside } from './clickOutside';
export { closesOutside } from './closesOutside';
