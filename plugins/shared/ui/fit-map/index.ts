export { fitMap } from './fitMap';
