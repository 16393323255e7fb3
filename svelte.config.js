/*
 * Has Vite preprocess the script and style blocks of Svelte components.
 */
import { vitePreprocess } from '@sveltejs/vite-plugin-svelte';

export default { preprocess: vitePreprocess() };
