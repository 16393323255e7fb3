/*
 * Exports the watch guide and the CSS made for it.
 */
import { makeRoomForPane } from '../shared/panes/make-room/index';

export { default } from './WatchGuide.svelte';
export const __css = makeRoomForPane('garmin');
