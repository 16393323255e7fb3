export { default as CompactMobileCalendar } from './CompactMobileCalendar.svelte';
