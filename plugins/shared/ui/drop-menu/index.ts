export { default as DropMenu, type DropMenuAction } from './DropMenu.svelte';
