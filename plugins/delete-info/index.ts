/*
 * Yields the pane's component and the styles that go with it.
 */
import { moveMapBehindSheet } from '../shared/panes/make-room/index';

export { default } from './DeleteInfoPane.svelte';
export const __css = moveMapBehindSheet('delete-info');
