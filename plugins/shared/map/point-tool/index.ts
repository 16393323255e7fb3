import './pointTool.css';

export { createHandleMarker, showAboveSheet } from './pointMarkers';
export { default as PointToolPanel } from './PointToolPanel.svelte';
