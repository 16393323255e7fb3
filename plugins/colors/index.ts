/*
 * Exports the colours pane and its styles, the page's own last so that they win ties.
 */
import { makeRoomForPane } from '../shared/panes/make-room/index';
import page from './page.css?inline';

export { default } from './ColorsPane.svelte';
export const __css = makeRoomForPane('colors') + page;
