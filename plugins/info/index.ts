/*
 * Exports the about pane's component and what `makeRoomForPane` gives for `info`.
 */
import { makeRoomForPane } from '../shared/panes/make-room/index';

export { default } from './AboutDataPane.svelte';
export const __css = makeRoomForPane('info');
