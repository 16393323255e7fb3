export { ColorCyclingButton } from './ColorCyclingButton';
