export { default as DropMenu, type DropMenuAction } from './DropMenu.svelte';

/** Marks alerts that are triggered. */
export const triggeredColor = '#73c1ff';
