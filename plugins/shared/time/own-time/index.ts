export { formatDate } from './formatDate';
export { default as OwnTime } from './OwnTime.svelte';
export { ownHour, ownTime } from './ownTime';
