import { measurement } from './measurement.svelte';

export { default } from './DistanceTool.svelte';
export { default as __css } from './page.css?inline';

/** Runs as the screen starts to fade, before its component goes. */
export const ondestroy = (): void => measurement.close();
