export { createWaypointIcon } from './createWaypointIcon';
export { measureRoute, type MeasuredRoute, type WaypointRecord } from './measureRoute';
export { RouteLine } from './RouteLine';
export { routeViews, getViewLabel, type RouteView } from './routeViews';
export { thinOutNumbers } from './thinOutNumbers';
export { default as WaypointTable } from './WaypointTable.svelte';
