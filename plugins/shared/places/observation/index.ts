export { default as ObservationCard } from './ObservationCard.svelte';
export type { CardSize, Observation } from './Observation';
export { loadNearestObservations } from './loadNearestObservations';
