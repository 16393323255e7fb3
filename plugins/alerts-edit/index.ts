/*
 * Hands out the editor component, and its styles as one string.
 */
import { makeRoomForPane } from '../shared/panes/make-room/index';
import alertMarker from './alertMarker.css?inline';

export { default } from './AlertEditor.svelte';
export const __css = makeRoomForPane('alerts-edit') + alertMarker;
