export { showConfirmation, type ConfirmationOptions } from './showConfirmation';
