/*
 * Exports the pane component together with one joined string of CSS.
 */
import { foldLayerNames } from '../shared/panes/make-room/index';
import page from './page.css?inline';

export { default } from './HurricanesPane.svelte';
export const __css = page + foldLayerNames('hurricanes');
