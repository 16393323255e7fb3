/*
 * Joins the search pane with its styles and its clean-up on closing.
 */
import { hideControlsUnder } from '../shared/panes/make-room/index';
import page from './page.css?inline';

export { default } from './SearchPane.svelte';
export const __css = page + hideControlsUnder('search');
export { endSession as ondestroy } from './session';
