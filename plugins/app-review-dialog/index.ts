export { default } from './AppReviewDialog.svelte';
