export { default as Button } from './Button.svelte';
export { default as Toast } from './Toast.svelte';
export { showConfirmation, type ConfirmationOptions } from './showConfirmation';
