export { default as CoordsElevationItem } from './CoordsElevationItem.svelte';
export { default as PointMenuItems } from './PointMenuItems.svelte';
