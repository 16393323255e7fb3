export { default as LoginButton } from './LoginButton.svelte';
export { default as PluginMobileHeader } from './PluginMobileHeader.svelte';
export { default as UserMenuContent } from './UserMenuContent.svelte';
