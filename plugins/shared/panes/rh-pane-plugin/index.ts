export { default as RhPanePlugin } from './RhPanePlugin.svelte';
export { default as RhPaneResizeHandle } from './RhPaneResizeHandle.svelte';
