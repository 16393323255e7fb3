export { ClickHandler, type ClickHandlerOptions } from './ClickHandler';
