export { default as TopPluginWrapper } from './TopPluginWrapper.svelte';
