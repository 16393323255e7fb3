/*
 * Exports the popup and joins its styles with the map's.
 */
import { moveMapBehindSheet } from '../shared/panes/make-room/index';
import popupCss from './page.css?inline';

export { default } from './LoginPopup.svelte';
export const __css = popupCss + moveMapBehindSheet('login');
