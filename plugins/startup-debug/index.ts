export { default } from './StartupDebugPanel.svelte';
