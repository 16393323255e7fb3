export { default as UserMenuDesktop } from './UserMenuDesktop.svelte';
