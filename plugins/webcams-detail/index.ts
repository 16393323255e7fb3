/*
 * Pairs the detail pane's component with the CSS made for its name.
 */
import { getPageCss } from '../shared/webcams/webcam-panes/index';

export { default } from './WebcamDetailPane.svelte';
export const __css = getPageCss('webcams-detail');
