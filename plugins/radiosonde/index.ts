/*
 * Exports the pane and its styles, the plugin's own rules after the shared ones, so that they win
 * at equal specificity.
 */
import { createPageCss } from '../shared/forecast/sounding/index';
import css from './page.css?inline';

export { default } from './RadiosondePane.svelte';

export const __css = createPageCss('radiosonde') + css;
