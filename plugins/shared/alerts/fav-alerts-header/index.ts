export { default as FavAlertsHeader } from './FavAlertsHeader.svelte';
