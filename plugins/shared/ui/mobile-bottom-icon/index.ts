export { default as MobileBottomIcon } from './MobileBottomIcon.svelte';
