export { default } from './SearchPane.svelte';
export { default as __css } from './page.css?inline';
export { endSession as ondestroy } from './session';
