export { default } from './MobileCalendarControl.svelte';
