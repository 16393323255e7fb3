export { default as NotificationPreferences } from './NotificationPreferences.svelte';
