/*
 * Joins the page's styles with generated rules limited to phones and tablets.
 */
import { hideControlsUnder } from '../shared/panes/make-room/index';
import page from './page.css?inline';

export { default } from './ModelComparison.svelte';
export const __css = page + hideControlsUnder('multimodel', ':is(#device-mobile, #device-tablet)');
