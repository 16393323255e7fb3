/*
 * Exports the alerts pane and what `makeRoomForPane` yields for it.
 */
import { makeRoomForPane } from '../shared/panes/make-room/index';

export { default } from './AlertsPane.svelte';
export const __css = makeRoomForPane('alerts');
