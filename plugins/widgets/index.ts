/*
 * Pairs the widgets guide with the CSS made for 'widgets'.
 */
import { makeRoomForPane } from '../shared/panes/make-room/index';

export { default } from './WidgetsGuide.svelte';
export const __css = makeRoomForPane('widgets');
