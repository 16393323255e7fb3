/*
 * Pairs the pane's component with the CSS made for 'webcams'.
 */
import { getPageCss } from '../shared/webcams/webcam-panes/index';

export { default } from './WebcamsPane.svelte';
export const __css = getPageCss('webcams');
