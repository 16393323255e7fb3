/*
 * Yields the debug console's component and its styles, joined into one string.
 */
import { makeRoomForPane } from '../shared/panes/make-room/index';
import page from './page.css?inline';

export { default } from './DebugConsole.svelte';
export const __css = makeRoomForPane('debug') + page;
