export { keepRoom } from './keepRoom';
