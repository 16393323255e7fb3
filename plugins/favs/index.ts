/*
 * Exports the favourites pane and the CSS made for it.
 */
import { makeRoomForPane } from '../shared/panes/make-room/index';

export { default } from './FavsPane.svelte';
export const __css = makeRoomForPane('favs');
