export { default } from './ConsentDialog.svelte';
