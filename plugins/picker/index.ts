/*
 * Passes on the flag's functions and joins the page styles with those for folded layer names.
 */
import { foldLayerNamesWhile } from '../shared/panes/make-room/index';
import { atNamesClass } from './desktopPicker';
import page from './page.css?inline';

export { getParams, ondestroy, onopen } from './desktopPicker';
export const __css = page + foldLayerNamesWhile(atNamesClass);
