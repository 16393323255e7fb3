export { default as LoginToSave } from './LoginToSave.svelte';
