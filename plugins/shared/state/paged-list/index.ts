export { PagedList } from './PagedList.svelte';
