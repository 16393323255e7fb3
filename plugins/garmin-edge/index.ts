/*
 * Exports the bike computer guide and the CSS made for it.
 */
import { makeRoomForPane } from '../shared/panes/make-room/index';

export { default } from './BikeComputerGuide.svelte';
export const __css = makeRoomForPane('garmin-edge');
