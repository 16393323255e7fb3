export { default as OrgLogo } from './OrgLogo.svelte';
