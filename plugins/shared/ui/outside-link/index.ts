export { default as OutsideLink } from './OutsideLink.svelte';
export { findSitePath, openSitePath } from './sitePath';
export { outsidePages } from './outsidePages';
