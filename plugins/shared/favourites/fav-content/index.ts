export { requestMapPreview } from '../map-preview/index';
export type { BackLink, CardStatus, FavContentProps, ReportCard } from './cardProps';
export { default as FavContent } from './FavContent.svelte';
export { default as FavIcon } from './FavIcon.svelte';
