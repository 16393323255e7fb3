import './pointTool.css';

export { createHandleMarker, LineEndLabel, showAboveSheet } from './pointMarkers';
export { default as PointToolPanel } from './PointToolPanel.svelte';
