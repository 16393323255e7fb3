export { default as NearbyCapAlertBubble } from './NearbyCapAlertBubble.svelte';
export { default as NearbyFeatures } from './NearbyFeatures.svelte';
export type { NearbyParams, NearbyWarning } from './nearby';
export { default as NearbyStationBubble } from './NearbyStationBubble.svelte';
export { default as NearbyWebcamsBubble } from './NearbyWebcamsBubble.svelte';
