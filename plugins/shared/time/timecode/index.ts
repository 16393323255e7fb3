export { default as DesktopTimecode } from './DesktopTimecode.svelte';
export { default as TimeHandle } from './TimeHandle.svelte';
