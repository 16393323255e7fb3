export * from './types/index';
export { start as onmount, stop as ondestroy } from './shownPoi';
export { default as __css } from './page.css?inline';
