export { default as PullToRefresh } from './PullToRefresh.svelte';
export { PullToRefreshController, type PullStatus } from './PullToRefreshController';
