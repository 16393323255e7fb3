/*
 * Offers the settings pane and the styles making room for it.
 */
import { makeRoomForPane } from '../shared/panes/make-room/index';

export { default } from './SettingsPane.svelte';
export const __css = makeRoomForPane('settings');
