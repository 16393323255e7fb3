export { default as AppStoreBadges } from './AppStoreBadges.svelte';
