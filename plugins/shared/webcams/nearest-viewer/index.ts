export { default as NearestViewer } from './NearestViewer.svelte';
