export { default } from './LiveAlertsCard.svelte';
