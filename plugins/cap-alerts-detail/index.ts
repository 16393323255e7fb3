/*
 * Passes on the pane and joins its own stylesheet with the rules made for its name.
 */
import { moveMapBehindSheet } from '../shared/panes/make-room/index';
import page from './page.css?inline';

export { default } from './CapAlertsDetailPane.svelte';
export const __css = page + moveMapBehindSheet('cap-alerts-detail');
