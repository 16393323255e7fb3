/*
 * Pairs the pane's component with the CSS made for 'watch-faces'.
 */
import { makeRoomForPane } from '../shared/panes/make-room/index';

export { default } from './WatchFacePane.svelte';
export const __css = makeRoomForPane('watch-faces');
