export { default } from './SunMoonPanel.svelte';
