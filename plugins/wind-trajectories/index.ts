export { default } from './WindTrajectories.svelte';
export { default as __css } from './page.css?inline';
