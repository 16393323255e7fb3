export { default as CalendarBar } from './CalendarBar.svelte';
export { default as CalendarWithControl } from './CalendarWithControl.svelte';
export { default as CompactMobileCalendar } from './CompactMobileCalendar.svelte';
