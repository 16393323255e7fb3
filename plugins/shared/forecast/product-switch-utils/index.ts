export { getSwitchableProducts, type SwitchableProducts } from './getSwitchableProducts';
