/*
 * Exports the gallery pane and the CSS made for it.
 */
import { makeRoomForPane } from '../shared/panes/make-room/index';

export { default } from './GalleryPane.svelte';
export const __css = makeRoomForPane('external-plugins');
