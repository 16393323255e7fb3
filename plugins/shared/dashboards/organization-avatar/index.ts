export { default as OrganizationAvatar } from './OrganizationAvatar.svelte';
